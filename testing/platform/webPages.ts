import type { SignInOutcome } from '@/src/platform/webPages';

/** The browser: which pages were opened in it, and how the next sign-in ends. */
export const browser = {
  pages: [] as string[],
  signIn: { type: 'cancel' } as SignInOutcome,
};

export async function openWebPage(url: string): Promise<void> {
  browser.pages.push(url);
}

export async function openSignInPage(url: string, _returnUrl: string): Promise<SignInOutcome> {
  browser.pages.push(url);
  return browser.signIn;
}

export const signInReturnUrl = (path: string): string => `tandry://${path}`;
