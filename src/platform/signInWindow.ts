import type { SignInOutcome } from './webPages';

const name = 'tandry-sign-in';

/**
 * In a browser a sign-in page leads back to the app in a window of its own. That window hands its address
 * to the one that asked, which closes it; whatever else the app does in it must leave the address alone.
 */
export const isSignInWindow = window.name === name && window.opener !== null;
if (isSignInWindow) window.opener.postMessage({ signInReply: location.href }, location.origin);

export function openSignInWindow(url: string, returnUrl: string): Promise<SignInOutcome> {
  const opened = window.open(url, name, 'popup,width=500,height=650');
  if (!opened) return Promise.resolve({ type: 'no-browser' });
  return new Promise((resolve) => {
    const finish = (outcome: SignInOutcome) => {
      clearInterval(watch);
      window.removeEventListener('message', receive);
      opened.close();
      resolve(outcome);
    };
    const receive = ({ source, origin, data }: MessageEvent) => {
      const reply = source === opened && origin === location.origin && data?.signInReply;
      if (reply && reply.split(/[?#]/)[0] === returnUrl) finish({ type: 'success', url: reply });
    };
    window.addEventListener('message', receive);
    const watch = setInterval(() => {
      if (opened.closed) finish({ type: 'dismiss' });
    }, 500);
  });
}
