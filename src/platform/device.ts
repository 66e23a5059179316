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

/** Ignores the state "inactive", for example while a system dialog is open above the app. */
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

/** Keeps the splash screen visible until `hideSplash` is called. */
export function keepSplashVisible(): void {
  // Rejects only if the splash screen is already hidden.
  SplashScreen.preventAutoHideAsync().catch(() => {});
}

export const hideSplash = (): void => SplashScreen.hide();

export function setSystemBackground(color: string): void {
  // Ignores errors, because the color is only decoration. Setting it fails if Android has closed the activity.
  SystemUI.setBackgroundColorAsync(color).catch(() => {});
}

/** Only needed in browsers, where a screen reader chooses its voice by the language of the page. */
export function setPageLanguage(_language: string): void {}

export const openAppSettings = (): Promise<void> => Linking.openSettings();

/**
 * The newest listener is called first. If it returns true, the older ones aren't called. While the app is covered, no
 * listener is called, and the back button closes the app.
 */
export function onBackButton(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => !isAppCovered() && listener());
  return () => subscription.remove();
}

// The router has its own listener, which doesn't check whether the app is covered. This one is added later, so it is
// called first.
let exitSubscription: NativeEventSubscription | null = null;
onAppCoverChange(() => {
  exitSubscription?.remove();
  exitSubscription = isAppCovered() ? BackHandler.addEventListener('hardwareBackPress', exitApp) : null;
});

function exitApp(): boolean {
  BackHandler.exitApp();
  return true;
}

/** Returns null if this build doesn't include the module. */
export const getOptionalNativeModule = <T>(name: string): T | null => requireOptionalNativeModule<T>(name);
