import Constants from 'expo-constants';
import { isAppCovered } from './appCovered';
import type { SystemColorScheme } from './device';
import { isSignInWindow } from './signInWindow';

export const appVersion: string = Constants.expoConfig?.version ?? '';
export const appBuild: string | null = null;
export const applicationId: string | null = null;

export const androidApiLevel: number | null = null;

export const getSystemLanguages = (): string[] => [...navigator.languages];

const darkSchemeQuery = matchMedia('(prefers-color-scheme: dark)');

export const getSystemColorScheme = (): SystemColorScheme => (darkSchemeQuery.matches ? 'dark' : 'light');

export const onSystemColorSchemeChange = (listener: (scheme: SystemColorScheme) => void): (() => void) =>
  addListener(darkSchemeQuery, 'change', () => listener(getSystemColorScheme()));

export const isForeground = (): boolean => document.visibilityState === 'visible';

export const onForegroundChange = (listener: (foreground: boolean) => void): (() => void) =>
  addListener(document, 'visibilitychange', () => listener(isForeground()));

const launchUrl = isSignInWindow ? null : location.href;

export const getLaunchLink = async (): Promise<string | null> => launchUrl;

/** Does nothing in a browser, because opening a link reloads the page. */
export const onLinkOpened = (_listener: (url: string) => void) => () => {};

const backButtonListeners: (() => boolean)[] = [];

export function onBackButton(listener: () => boolean): () => void {
  backButtonListeners.push(listener);
  return () => {
    backButtonListeners.splice(backButtonListeners.indexOf(listener), 1);
  };
}

// Handles the browser's back button.
globalThis.navigation?.addEventListener('navigate', (event) => {
  const { index = 0 } = navigation.currentEntry ?? {};
  const isBackNavigation = event.navigationType === 'traverse' && event.destination.index < index;
  if (!isBackNavigation || !event.userInitiated || !event.cancelable) return;
  if (isAppCovered() || backButtonListeners.toReversed().some((listener) => listener()))
    event.preventDefault();
});

// Does nothing, because browsers have no splash screen.
export const keepSplashVisible = (): void => {};
export const hideSplash = (): void => {};
export const getOptionalNativeModule = <T>(_name: string): T | null => null;

export async function openAppSettings(): Promise<void> {
  throw new Error('Browsers have no settings page for the app.');
}

export function setSystemBackground(color: string): void {
  const { style } = document.documentElement;
  style.setProperty('--ground', color);
  // Makes the browser's scroll bars and input fields dark if the app is dark.
  style.colorScheme = isDarkColor(color) ? 'dark' : 'light';
  try {
    // Stores the background color, so that the page has the right color at the next start.
    localStorage.setItem('ground', color);
  } catch {
    // Without storage, the next visit starts with the system's theme.
  }
}

export function setPageLanguage(language: string): void {
  document.documentElement.lang = language;
}

// The title of the browser tab is updated in the next animation frame.
let titleUpdateFrameId = 0;
const updateTabTitle = () => {
  const heading = [...document.querySelectorAll('h1')].find((element) => element.checkVisibility());
  const headingText = heading?.textContent.replace(/\s+/g, ' ').trim();
  document.title = headingText ? `${headingText} · TanDry` : 'TanDry';
};
const titleObserverOptions = {
  childList: true,
  characterData: true,
  attributeFilter: ['style', 'class'],
  subtree: true,
};
new MutationObserver(() => {
  cancelAnimationFrame(titleUpdateFrameId);
  titleUpdateFrameId = requestAnimationFrame(updateTabTitle);
}).observe(document.body, titleObserverOptions);

/** Only checks how much green the color contains, because green looks brightest. */
const isDarkColor = (color: string): boolean => Number.parseInt(color.slice(3, 5), 16) < 128;

function addListener(target: EventTarget, event: string, listener: () => void): () => void {
  target.addEventListener(event, listener);
  return () => target.removeEventListener(event, listener);
}
