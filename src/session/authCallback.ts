import { getSignInReturnUrl, openSignInPage } from '@/src/platform/webPages';
import { AuthCallbackError } from './authErrors';
import { backendConfigured, signInWithTokens, unwrapReply, withSessionLock } from './supabase';

/** Sign-in pages and links in emails open the app with this URL. */
export const authCallbackUrl = getSignInReturnUrl('auth/callback');

/** Reads the sign-in data from a URL. */
export function parseAuthCallbackUrl(url: string) {
  const { searchParams: query, hash } = new URL(url);
  const fragmentParameters = new URLSearchParams(hash.slice(1));
  const readParameter = (name: string) => query.get(name) ?? fragmentParameters.get(name);
  return {
    accessToken: readParameter('access_token'),
    refreshToken: readParameter('refresh_token'),
    code: readParameter('code'),
    errorDescription: readParameter('error_description') ?? readParameter('error'),
  };
}

let isSignInPageOpen = false;

/** Opens a sign-in page in the browser, and then signs the user in. */
export async function signInOnWebPage(url: string) {
  isSignInPageOpen = true;
  try {
    const signInPageResult = await openSignInPage(url, authCallbackUrl);
    return {
      ...signInPageResult,
      signedIn: signInPageResult.type === 'success' && (await signInFromCallback(signInPageResult.url)),
    };
  } finally {
    isSignInPageOpen = false;
  }
}

let pendingSignIn: Promise<boolean> | null = null;

/** Signs in with the data in the URL. Returns false if the URL contains none. */
export async function signInFromCallback(url: string): Promise<boolean> {
  if (!backendConfigured || url.split(/[?#]/)[0] !== authCallbackUrl) return false;
  // The app can receive the same URL twice, but must sign in only once.
  pendingSignIn ??= signInWithUrlData(url, isSignInPageOpen).finally(() => {
    pendingSignIn = null;
  });
  return pendingSignIn;
}

const signInWithUrlData = (url: string, isFromSignInPage: boolean) =>
  withSessionLock(async (auth) => {
    const { code, accessToken, refreshToken, errorDescription } = parseAuthCallbackUrl(url);
    if (errorDescription) throw new AuthCallbackError(errorDescription);
    if (code) {
      await unwrapReply(auth.exchangeCodeForSession(code));
      return true;
    }
    // Ignores tokens in links, because an attacker could have sent the link.
    if (!isFromSignInPage || (!accessToken && !refreshToken)) return false;
    if (!accessToken || !refreshToken) {
      throw new AuthCallbackError('Phản hồi đăng nhập không đầy đủ. Vui lòng thử lại.');
    }
    await signInWithTokens(auth, { access_token: accessToken, refresh_token: refreshToken });
    return true;
  });
