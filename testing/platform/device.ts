import { isAppCovered } from '@/src/platform/appCovered';
import type { SystemColorScheme } from '@/src/platform/device';

/** The simulated phone. Tests can set its state, and check what the app has changed. */
export const fakeDevice = {
  languages: ['vi-VN'],
  colorScheme: 'light' as SystemColorScheme,
  isForeground: true,
  launchLink: null as string | null,
  splash: 'shown' as 'shown' | 'held' | 'hidden',
  background: null as string | null,
  pageLanguage: null as string | null,
  settingsOpened: 0,
  /** Installed native modules, by name. */
  modules: new Map<string, unknown>(),
};

const schemeListeners = new Set<(scheme: SystemColorScheme) => void>();
const foregroundListeners = new Set<(foreground: boolean) => void>();
const linkListeners = new Set<(url: string) => void>();
const backListeners: (() => boolean)[] = [];

export function setSystemColorScheme(scheme: SystemColorScheme): void {
  fakeDevice.colorScheme = scheme;
  for (const listener of schemeListeners) listener(scheme);
}

export function setForeground(foreground: boolean): void {
  fakeDevice.isForeground = foreground;
  for (const listener of foregroundListeners) listener(foreground);
}

export function openAppLink(url: string): void {
  for (const listener of linkListeners) listener(url);
}

/** Presses the back button. Returns false if the phone would close the app. */
export const pressBackButton = (): boolean =>
  !isAppCovered() && backListeners.toReversed().some((listener) => listener());

function addListener<Listener>(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export const appVersion: string = '1.0.0';
export const appBuild: string | null = '1';
export const applicationId: string | null = 'app.tandry';
export const androidApiLevel: number | null = 34;
export const getSystemLanguages = (): string[] => fakeDevice.languages;
export const getSystemColorScheme = (): SystemColorScheme => fakeDevice.colorScheme;
export const onSystemColorSchemeChange = (listener: (scheme: SystemColorScheme) => void) =>
  addListener(schemeListeners, listener);
export const isForeground = (): boolean => fakeDevice.isForeground;
export const onForegroundChange = (listener: (foreground: boolean) => void) =>
  addListener(foregroundListeners, listener);
export const getLaunchLink = async (): Promise<string | null> => fakeDevice.launchLink;
export const onLinkOpened = (listener: (url: string) => void) => addListener(linkListeners, listener);

export function keepSplashVisible(): void {
  fakeDevice.splash = 'held';
}

export function hideSplash(): void {
  fakeDevice.splash = 'hidden';
}

export function setSystemBackground(color: string): void {
  fakeDevice.background = color;
}

export function setPageLanguage(language: string): void {
  fakeDevice.pageLanguage = language;
}

export async function openAppSettings(): Promise<void> {
  fakeDevice.settingsOpened += 1;
}

export function onBackButton(listener: () => boolean): () => void {
  backListeners.push(listener);
  return () => {
    backListeners.splice(backListeners.indexOf(listener), 1);
  };
}

export const getOptionalNativeModule = <T>(name: string): T | null =>
  (fakeDevice.modules.get(name) as T) ?? null;
