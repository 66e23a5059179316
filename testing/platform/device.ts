import { isAppCovered } from '@/src/platform/appCovered';
import type { SystemColorScheme } from '@/src/platform/device';

/** The phone that the app finds itself on: set it before, look into it after. */
export const device = {
  languages: ['vi-VN'],
  colorScheme: 'light' as SystemColorScheme,
  foreground: true,
  launchLink: null as string | null,
  splash: 'shown' as 'shown' | 'held' | 'hidden',
  background: null as string | null,
  pageLanguage: null as string | null,
  settingsOpened: 0,
  /** Native modules that this build has, by name. */
  modules: new Map<string, unknown>(),
};

const schemeListeners = new Set<(scheme: SystemColorScheme) => void>();
const foregroundListeners = new Set<(foreground: boolean) => void>();
const linkListeners = new Set<(url: string) => void>();
const backListeners: (() => boolean)[] = [];

export function switchSystemColorScheme(scheme: SystemColorScheme): void {
  device.colorScheme = scheme;
  for (const listener of schemeListeners) listener(scheme);
}

export function moveToForeground(foreground: boolean): void {
  device.foreground = foreground;
  for (const listener of foregroundListeners) listener(foreground);
}

export function followLink(url: string): void {
  for (const listener of linkListeners) listener(url);
}

/** True when the app dealt with the press; else the phone would leave the app. */
export const pressBackButton = (): boolean =>
  !isAppCovered() && backListeners.toReversed().some((listener) => listener());

function listenIn<Listener>(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export const appVersion: string = '1.0.0';
export const appBuild: string | null = '1';
export const applicationId: string | null = 'app.tandry';
export const androidApiLevel: number | null = 34;
export const getSystemLanguages = (): string[] => device.languages;
export const getSystemColorScheme = (): SystemColorScheme => device.colorScheme;
export const onSystemColorSchemeChange = (listener: (scheme: SystemColorScheme) => void) =>
  listenIn(schemeListeners, listener);
export const isForeground = (): boolean => device.foreground;
export const onForegroundChange = (listener: (foreground: boolean) => void) =>
  listenIn(foregroundListeners, listener);
export const getLaunchLink = async (): Promise<string | null> => device.launchLink;
export const onLink = (listener: (url: string) => void) => listenIn(linkListeners, listener);

export function holdSplash(): void {
  device.splash = 'held';
}

export function hideSplash(): void {
  device.splash = 'hidden';
}

export function setSystemBackground(color: string): void {
  device.background = color;
}

export function setPageLanguage(language: string): void {
  device.pageLanguage = language;
}

export async function openAppSettings(): Promise<void> {
  device.settingsOpened += 1;
}

export function onBackButton(listener: () => boolean): () => void {
  backListeners.push(listener);
  return () => {
    backListeners.splice(backListeners.indexOf(listener), 1);
  };
}

export const optionalNativeModule = <T>(name: string): T | null => (device.modules.get(name) as T) ?? null;
