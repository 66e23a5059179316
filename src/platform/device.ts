import { requireOptionalNativeModule } from 'expo';
import * as Application from 'expo-application';
import * as Linking from 'expo-linking';
import { getLocales } from 'expo-localization';
import * as SplashScreen from 'expo-splash-screen';
import * as SystemUI from 'expo-system-ui';
import { Appearance, AppState, BackHandler, type NativeEventSubscription, Platform } from 'react-native';
import { isAppCovered, onAppCoverChange } from './appCovered';

export type SystemColorScheme = 'light' | 'dark' | null;

export const appVersion: string = Application.nativeApplicationVersion ?? '';
export const appBuild: string | null = Application.nativeBuildVersion;
/** The package under which this build is installed. */
export const applicationId: string | null = Application.applicationId;

export const androidApiLevel: number | null = Number(Platform.Version);

/** Language tags such as "vi-VN", the preferred one first. */
export const getSystemLanguages = (): string[] => getLocales().map(({ languageTag }) => languageTag);

export function getSystemColorScheme(): SystemColorScheme {
  const scheme = Appearance.getColorScheme();
  return scheme === 'light' || scheme === 'dark' ? scheme : null;
}

export function onSystemColorSchemeChange(listener: (scheme: SystemColorScheme) => void): () => void {
  const subscription = Appearance.addChangeListener(() => listener(getSystemColorScheme()));
  return () => subscription.remove();
}

export const isForeground = (): boolean => AppState.currentState === 'active';

/** A system dialog above the app is neither foreground nor background, and is not reported. */
export function onForegroundChange(listener: (foreground: boolean) => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => {
    if (state === 'active' || state === 'background') listener(state === 'active');
  });
  return () => subscription.remove();
}

export const getLaunchLink = (): Promise<string | null> => Linking.getInitialURL();

export function onLink(listener: (url: string) => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** Keeps the splash screen up until `hideSplash`. */
export function holdSplash(): void {
  // Refused only when the splash screen is gone already.
  SplashScreen.preventAutoHideAsync().catch(() => {});
}

export const hideSplash = (): void => SplashScreen.hide();

export function setSystemBackground(color: string): void {
  // The colour behind the app is an ornament: without an activity there is nothing to colour.
  SystemUI.setBackgroundColorAsync(color).catch(() => {});
}

/** For a screen reader that picks its voice by the page. A phone's follows the phone. */
export function setPageLanguage(_language: string): void {}

export const openAppSettings = (): Promise<void> => Linking.openSettings();

/**
 * The newest listener is asked first; true means that the press is dealt with. While the app is covered nobody is
 * asked: the press leaves the app.
 */
export function onBackButton(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => !isAppCovered() && listener());
  return () => subscription.remove();
}

// The router listens as well, without asking here. It has done so for longer, so this one comes before it.
let leaving: NativeEventSubscription | null = null;
onAppCoverChange(() => {
  leaving?.remove();
  leaving = isAppCovered() ? BackHandler.addEventListener('hardwareBackPress', leaveApp) : null;
});

function leaveApp(): boolean {
  BackHandler.exitApp();
  return true;
}

/** A native module that only some builds have. */
export const optionalNativeModule = <T>(name: string): T | null => requireOptionalNativeModule<T>(name);
