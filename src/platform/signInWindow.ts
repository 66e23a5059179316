import type { SignInPageResult } from './webPages';

const windowName = 'tandry-sign-in';

/** True if this page is in the small window that was opened for signing in. */
export const isSignInWindow = window.name === windowName && window.opener !== null;
if (isSignInWindow) window.opener.postMessage({ signInReply: location.href }, location.origin);

export function openSignInWindow(url: string, returnUrl: string): Promise<SignInPageResult> {
  const signInPopup = window.open(url, windowName, 'popup,width=500,height=650');
  if (!signInPopup) return Promise.resolve({ type: 'no-browser' });
  return new Promise((resolve) => {
    const finishSignIn = (result: SignInPageResult) => {
      clearInterval(closeCheckTimer);
      window.removeEventListener('message', onMessage);
      signInPopup.close();
      resolve(result);
    };
    const onMessage = ({ source, origin, data }: MessageEvent) => {
      const reply = source === signInPopup && origin === location.origin && data?.signInReply;
      if (reply && reply.split(/[?#]/)[0] === returnUrl) finishSignIn({ type: 'success', url: reply });
    };
    window.addEventListener('message', onMessage);
    const closeCheckTimer = setInterval(() => {
      if (signInPopup.closed) finishSignIn({ type: 'dismiss' });
    }, 500);
  });
}
