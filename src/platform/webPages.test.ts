import * as WebBrowser from 'expo-web-browser';
import { openSignInPage } from './webPages';

jest.mock('expo-web-browser');
const { getCustomTabsSupportingBrowsersAsync, openAuthSessionAsync } = jest.mocked(WebBrowser);

test.each([
  ['the preferred browser', 'firefox', ['chrome'], ['chrome'], 'firefox'],
  ['another browser if none is preferred', undefined, ['old', 'edge', 'chrome'], ['chrome', 'edge'], 'edge'],
  ['no browser if none can show the page inside the app', undefined, ['old'], ['elsewhere'], null],
])(
  'opens a sign-in page in %s',
  async (_, preferredBrowserPackage, browserPackages, servicePackages, expectedBrowser) => {
    getCustomTabsSupportingBrowsersAsync.mockResolvedValue({
      preferredBrowserPackage,
      browserPackages,
      servicePackages,
      defaultBrowserPackage: undefined,
    });
    openAuthSessionAsync
      .mockReset()
      .mockResolvedValue({ type: 'success', url: 'tandry://auth/callback?code=1' });

    const result = await openSignInPage('https://accounts.example', 'tandry://auth/callback');
    expect(result.type).toBe(expectedBrowser ? 'success' : 'no-browser');
    expect(openAuthSessionAsync.mock.lastCall?.[2]?.browserPackage ?? null).toBe(expectedBrowser);
  },
);
