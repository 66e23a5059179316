import Constants from 'expo-constants';
import { isAppCovered } from './appCovered';
import type { SystemColorScheme } from './device';
import { isSignInWindow } from './signInWindow';

export const appVersion: string = Constants.expoConfig?.version ?? '';
export const appBuild: string | null = null;
export const applicationId: string | null = null;

export const androidApiLevel: number | null = null;

export const getSystemLanguages = (): string[] => [...navigator.languages];

const darkScheme = matchMedia('(prefers-color-scheme: dark)');

export const getSystemColorScheme = (): SystemColorScheme => (darkScheme.matches ? 'dark' : 'light');

export const onSystemColorSchemeChange = (listener: (scheme: SystemColorScheme) => void): (() => void) =>
  listen(darkScheme, 'change', () => listener(getSystemColorScheme()));

export const isForeground = (): boolean => document.visibilityState === 'visible';

export const onForegroundChange = (listener: (foreground: boolean) => void): (() => void) =>
  listen(document, 'visibilitychange', () => listener(isForeground()));

const launchAddress = isSignInWindow ? null : location.href;

export const getLaunchLink = async (): Promise<string | null> => launchAddress;

/** A page that is open is never sent another link: the browser loads it anew. */
export const onLink = (_listener: (url: string) => void) => () => {};

const backListeners: (() => boolean)[] = [];

export function onBackButton(listener: () => boolean): () => void {
  backListeners.push(listener);
  return () => {
    backListeners.splice(backListeners.indexOf(listener), 1);
  };
}

// The browser's own back button; the app's way back through its screens is not asked. While the app is covered,
// the press does nothing. Where a browser doesn't let itself be stopped, it leaves the screen.
globalThis.navigation?.addEventListener('navigate', (event) => {
  const { index = 0 } = navigation.currentEntry ?? {};
  const back = event.navigationType === 'traverse' && event.destination.index < index;
  if (!back || !event.userInitiated || !event.cancelable) return;
  if (isAppCovered() || backListeners.toReversed().some((listener) => listener())) event.preventDefault();
});

// A browser has no splash screen and no native modules.
export const holdSplash = (): void => {};
export const hideSplash = (): void => {};
export const optionalNativeModule = <T>(_name: string): T | null => null;

export async function openAppSettings(): Promise<void> {
  throw new Error('A browser has no settings page for the app.');
}

export function setSystemBackground(color: string): void {
  const { style } = document.documentElement;
  style.setProperty('--ground', color);
  // Fields, scroll bars and questions of the browser follow the app's theme, not the system's.
  style.colorScheme = isDark(color) ? 'dark' : 'light';
  try {
    // index.html paints it at the next visit, before the app is there.
    localStorage.setItem('ground', color);
  } catch {
    // A browser that stores nothing starts in the system's theme.
  }
}

export function setPageLanguage(language: string): void {
  document.documentElement.lang = language;
}

// The tab is called after its page: by the first heading that can be seen.
let naming = 0;
const nameTab = () => {
  const heading = [...document.querySelectorAll('h1')].find((each) => each.checkVisibility());
  const words = heading?.textContent.replace(/\s+/g, ' ').trim();
  document.title = words ? `${words} · TanDry` : 'TanDry';
};
const page = { childList: true, characterData: true, attributeFilter: ['style', 'class'], subtree: true };
new MutationObserver(() => {
  cancelAnimationFrame(naming);
  naming = requestAnimationFrame(nameTab);
}).observe(document.body, page);

/** Green weighs most in how bright a colour looks. */
const isDark = (color: string): boolean => Number.parseInt(color.slice(3, 5), 16) < 128;

function listen(target: EventTarget, event: string, listener: () => void): () => void {
  target.addEventListener(event, listener);
  return () => target.removeEventListener(event, listener);
}
