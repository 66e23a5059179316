import * as WebBrowser from 'expo-web-browser';
import { openSignInPage } from './webPages';

jest.mock('expo-web-browser');
const { getCustomTabsSupportingBrowsersAsync, openAuthSessionAsync } = jest.mocked(WebBrowser);

test.each([
  ['the preferred browser', 'firefox', ['chrome'], ['chrome'], 'firefox'],
  [
    'else the first that can be shown inside the app',
    undefined,
    ['old', 'edge', 'chrome'],
    ['chrome', 'edge'],
    'edge',
  ],
  ['else none', undefined, ['old'], ['elsewhere'], null],
])(
  'a sign-in page opens in %s',
  async (_, preferredBrowserPackage, browserPackages, servicePackages, chosen) => {
    getCustomTabsSupportingBrowsersAsync.mockResolvedValue({
      preferredBrowserPackage,
      browserPackages,
      servicePackages,
      defaultBrowserPackage: undefined,
    });
    openAuthSessionAsync
      .mockReset()
      .mockResolvedValue({ type: 'success', url: 'tandry://auth/callback?code=1' });

    const outcome = await openSignInPage('https://accounts.example', 'tandry://auth/callback');
    expect(outcome.type).toBe(chosen ? 'success' : 'no-browser');
    expect(openAuthSessionAsync.mock.lastCall?.[2]?.browserPackage ?? null).toBe(chosen);
  },
);
