import { openSignInPage, signInReturnUrl } from '@/src/platform/webPages';
import { AuthCallbackError } from './authErrors';
import { backendConfigured, signInWithTokens, unwrapReply, withSessionLock } from './supabase';

/** Where e-mail links and sign-in pages lead back to. */
export const callbackLink = signInReturnUrl('auth/callback');

/** What a sign-in reply carries, in its query or, where that is silent, in its fragment. */
export function parseAuthCallbackUrl(url: string) {
  const { searchParams: query, hash } = new URL(url);
  const fragment = new URLSearchParams(hash.slice(1));
  const read = (name: string) => query.get(name) ?? fragment.get(name);
  return {
    accessToken: read('access_token'),
    refreshToken: read('refresh_token'),
    code: read('code'),
    errorDescription: read('error_description') ?? read('error'),
  };
}

let pageIsOpen = false;

/** Opens a sign-in page; until it is closed, a link may bring tokens in answer to it. */
export async function openCallbackSignInPage(url: string) {
  pageIsOpen = true;
  try {
    const outcome = await openSignInPage(url, callbackLink);
    return { ...outcome, signedIn: outcome.type === 'success' && (await exchangeCallback(outcome.url)) };
  } finally {
    pageIsOpen = false;
  }
}

let running: Promise<boolean> | null = null;

/** Turns a sign-in reply into a session. False: the link carries none, as with every ordinary link of the app. */
export async function exchangeCallback(url: string): Promise<boolean> {
  if (!backendConfigured || url.split(/[?#]/)[0] !== callbackLink) return false;
  // The reply to a sign-in page arrives twice: from the page, and as a link to the app.
  running ??= exchange(url, pageIsOpen).finally(() => {
    running = null;
  });
  return running;
}

const exchange = (url: string, answersPage: boolean) =>
  withSessionLock(async (auth) => {
    const { code, accessToken, refreshToken, errorDescription } = parseAuthCallbackUrl(url);
    if (errorDescription) throw new AuthCallbackError(errorDescription);
    if (code) {
      await unwrapReply(auth.exchangeCodeForSession(code));
      return true;
    }
    // Anybody can write a link with tokens of their own, and so sign this person in as somebody else.
    if (!answersPage || (!accessToken && !refreshToken)) return false;
    if (!accessToken || !refreshToken) {
      throw new AuthCallbackError('Phản hồi đăng nhập không đầy đủ. Vui lòng thử lại.');
    }
    await signInWithTokens(auth, { access_token: accessToken, refresh_token: refreshToken });
    return true;
  });
