/*
 * Opens web pages and the sign-in window in a browser, and builds return URLs on the origin of the
 * running app.
 */
import { openSignInWindow } from './signInWindow';
import type { SignInPageResult } from './webPages';

export async function openWebPage(url: string): Promise<void> {
  // With `noopener`, the new page gets no reference to the app's window.
  window.open(url, '_blank', 'noopener');
}

export const openSignInPage = async (url: string, returnUrl: string): Promise<SignInPageResult> =>
  openSignInWindow(url, returnUrl);

export const getSignInReturnUrl = (path: string): string => new URL(path, location.origin).href;
