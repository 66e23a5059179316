import * as Linking from 'expo-linking';
import * as WebBrowser from 'expo-web-browser';

export type SignInPageResult =
  | { type: 'success'; url: string }
  | { type: 'cancel' | 'dismiss' }
  /** No installed browser can show a sign-in page inside the app, or the browser blocked the new window. */
  | { type: 'no-browser' };

export async function openWebPage(url: string): Promise<void> {
  await WebBrowser.openBrowserAsync(url);
}

/** Shows a sign-in page until the user has signed in or closes the page. */
export async function openSignInPage(url: string, returnUrl: string): Promise<SignInPageResult> {
  const { preferredBrowserPackage, browserPackages, servicePackages } =
    await WebBrowser.getCustomTabsSupportingBrowsersAsync();
  const browserPackage =
    preferredBrowserPackage ?? browserPackages.find((name) => servicePackages.includes(name));
  if (!browserPackage) return { type: 'no-browser' };
  const result = await WebBrowser.openAuthSessionAsync(url, returnUrl, { browserPackage });
  if (result.type === 'success' && 'url' in result) return { type: 'success', url: result.url };
  return { type: result.type === WebBrowser.WebBrowserResultType.CANCEL ? 'cancel' : 'dismiss' };
}

/** Returns the URL that opens the app again after signing in. */
export const getSignInReturnUrl = (path: string): string => Linking.createURL(path);
