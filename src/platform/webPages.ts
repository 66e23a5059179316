import * as Linking from 'expo-linking';
import * as WebBrowser from 'expo-web-browser';

export type SignInOutcome =
  | { type: 'success'; url: string }
  | { type: 'cancel' | 'dismiss' }
  /** No installed browser can show a sign-in page inside the app, or the one at hand lets no window open. */
  | { type: 'no-browser' };

export async function openWebPage(url: string): Promise<void> {
  await WebBrowser.openBrowserAsync(url);
}

/** Shows a sign-in page until it leads back to `returnUrl` or the person closes it. */
export async function openSignInPage(url: string, returnUrl: string): Promise<SignInOutcome> {
  const { preferredBrowserPackage, browserPackages, servicePackages } =
    await WebBrowser.getCustomTabsSupportingBrowsersAsync();
  const browserPackage =
    preferredBrowserPackage ?? browserPackages.find((name) => servicePackages.includes(name));
  if (!browserPackage) return { type: 'no-browser' };
  const result = await WebBrowser.openAuthSessionAsync(url, returnUrl, { browserPackage });
  if (result.type === 'success' && 'url' in result) return { type: 'success', url: result.url };
  return { type: result.type === WebBrowser.WebBrowserResultType.CANCEL ? 'cancel' : 'dismiss' };
}

/** The address that a sign-in page leads back to, e.g. "tandry://auth/callback". */
export const signInReturnUrl = (path: string): string => Linking.createURL(path);
