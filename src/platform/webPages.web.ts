import { openSignInWindow } from './signInWindow';
import type { SignInOutcome } from './webPages';

export async function openWebPage(url: string): Promise<void> {
  window.open(url, '_blank', 'noopener');
}

export const openSignInPage = async (url: string, returnUrl: string): Promise<SignInOutcome> =>
  openSignInWindow(url, returnUrl);

export const signInReturnUrl = (path: string): string => new URL(path, location.origin).href;
