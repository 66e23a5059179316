import type { SignInPageResult } from '@/src/platform/webPages';

/** Simulates the browser. `signInResult` is the result of the next sign-in. */
export const fakeBrowser = {
  openedPages: [] as string[],
  signInResult: { type: 'cancel' } as SignInPageResult,
};

export async function openWebPage(url: string): Promise<void> {
  fakeBrowser.openedPages.push(url);
}

export async function openSignInPage(url: string, _returnUrl: string): Promise<SignInPageResult> {
  fakeBrowser.openedPages.push(url);
  return fakeBrowser.signInResult;
}

export const getSignInReturnUrl = (path: string): string => `tandry://${path}`;
