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
/** The Android package name of this build. */
export const applicationId: string | null = Application.applicationId;

export const androidApiLevel: number | null = Number(Platform.Version);

/** Language tags such as "vi-VN", in the user's order of preference. */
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

/** Calls the listener with true when the app comes to the foreground, and with false when it goes to the background. */
export function onForegroundChange(listener: (foreground: boolean) => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => {
    if (state === 'active' || state === 'background') listener(state === 'active');
  });
  return () => subscription.remove();
}

export const getLaunchLink = (): Promise<string | null> => Linking.getInitialURL();

export function onLinkOpened(listener: (url: string) => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** Keeps the splash screen visible until `hideSplash` is called. */
export function keepSplashVisible(): void {
  // An error only means that the splash screen is already hidden.
  SplashScreen.preventAutoHideAsync().catch(() => {});
}

export const hideSplash = (): void => SplashScreen.hide();

export function setSystemBackground(color: string): void {
  // Errors are ignored, because the color isn't important.
  SystemUI.setBackgroundColorAsync(color).catch(() => {});
}

/** Does nothing on a phone. It is only needed for web pages. */
export function setPageLanguage(_language: string): void {}

export const openAppSettings = (): Promise<void> => Linking.openSettings();

/** Calls the listener when the user presses the back button. If it returns true, the press is handled. */
export function onBackButton(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => !isAppCovered() && listener());
  return () => subscription.remove();
}

// Closes the app if the user presses the back button on the lock screen.
let exitSubscription: NativeEventSubscription | null = null;
onAppCoverChange(() => {
  exitSubscription?.remove();
  exitSubscription = isAppCovered() ? BackHandler.addEventListener('hardwareBackPress', exitApp) : null;
});

function exitApp(): boolean {
  BackHandler.exitApp();
  return true;
}

/** Returns a native module, or null if it isn't part of this app version. */
export const getOptionalNativeModule = <T>(name: string): T | null => requireOptionalNativeModule<T>(name);
