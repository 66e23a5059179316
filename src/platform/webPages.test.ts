/*
 * Checks which browser is chosen for the sign-in page. `expo-web-browser` is mocked, so each row
 * decides which browsers the device reports and which package should be passed on.
 */
import * as WebBrowser from 'expo-web-browser';
import { openSignInPage } from './webPages';

jest.mock('expo-web-browser');
const { getCustomTabsSupportingBrowsersAsync, openAuthSessionAsync } = jest.mocked(WebBrowser);

// In the second row, `old` isn't among the service packages. `edge` is the first listed browser
// that is, so it wins over `chrome`.
test.each([
  ['the preferred browser', 'firefox', ['chrome'], ['chrome'], 'firefox'],
  ['another browser', undefined, ['old', 'edge', 'chrome'], ['chrome', 'edge'], 'edge'],
  ['no browser', undefined, ['old'], ['elsewhere'], null],
])(
  'selects a browser for the sign-in page: %s',
  async (_, preferredBrowserPackage, browserPackages, servicePackages, expectedBrowser) => {
    getCustomTabsSupportingBrowsersAsync.mockResolvedValue({
      preferredBrowserPackage,
      browserPackages,
      servicePackages,
      defaultBrowserPackage: undefined,
    });
    // The reset also forgets earlier calls. Without it, the row without a browser could still find
    // `edge` in `lastCall`.
    openAuthSessionAsync
      .mockReset()
      .mockResolvedValue({ type: 'success', url: 'tandry://auth/callback?code=1' });

    const result = await openSignInPage('https://accounts.example', 'tandry://auth/callback');
    expect(result.type).toBe(expectedBrowser ? 'success' : 'no-browser');
    expect(openAuthSessionAsync.mock.lastCall?.[2]?.browserPackage ?? null).toBe(expectedBrowser);
  },
);
