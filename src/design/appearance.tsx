/*
 * Decides the theme, colors and language of the app and gives them to all components below the
 * provider. Stored device settings, account defaults and the values of the system are combined on
 * each render, and effects pass the result on to the translator, the question dialogs, the system
 * background and the splash screen. Children appear once loading has finished, failed or been
 * blocked by a busy database. Updates are written to storage first and shown afterwards. The hooks
 * at the end read the two contexts and share one style cache.
 */
import {
  createContext,
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import type { Language } from '@/src/i18n/languages';
import { i18n } from '@/src/i18n/translator';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { onDatabaseBusy } from '@/src/platform/database';
import {
  getSystemColorScheme,
  getSystemLanguages,
  hideSplash,
  onForegroundChange,
  onSystemColorSchemeChange,
  setPageLanguage,
  setSystemBackground,
} from '@/src/platform/device';
import { createLock } from '@/src/platform/locks';
import { setQuestionStyle } from '@/src/platform/questions';
import { getSecret, setSecret } from '@/src/platform/secrets';
import {
  type AccountAppearanceDefaults,
  createSettingsStore,
  type DeviceAppearanceSettings,
  isExistingInstall,
  resolveAppearance,
  resolveSettingsScheme,
  resolveThemeMode,
  type ThemeMode,
} from './deviceSettings';
import {
  type ColorSchemeId,
  colorSchemes,
  type MobileColors,
  mobileThemeColors,
  type ThemePalette,
} from './palettes';
import { tandryNativeFamily } from './paperTextStyle';

export interface AppAppearance {
  settings: DeviceAppearanceSettings;
  ready: boolean;
  /** True if the stored settings could not be read. */
  error: boolean;
  saving: boolean;
  /**
   * Merges the patch into the saved settings. Rejects if the settings could not be loaded, if a
   * value is invalid or if writing fails; the displayed settings then stay as they were.
   */
  update(patch: Partial<Omit<DeviceAppearanceSettings, 'version'>>): Promise<void>;
  /**
   * Replaces the previous defaults completely, so an empty object removes them. They are kept in
   * memory here and not written to the device settings.
   */
  setAccountDefaults(defaults: AccountAppearanceDefaults): void;
  retry(): void;
  colorSchemeId: ColorSchemeId;
  themeMode: ThemeMode;
  theme: 'light' | 'dark';
  language: Language;
  colors: ThemePalette;
  i18n: typeof i18n;
}

interface Theme {
  colors: MobileColors;
  theme: 'light' | 'dark';
}

/**
 * The null default lets the hooks detect a missing provider.
 */
const AppearanceContext = createContext<AppAppearance | null>(null);
/** A separate context for the theme avoids unnecessary rendering. */
const ThemeContext = createContext<Theme | null>(null);

/**
 * Existing settings are found under this name, so changing it would make the app start without
 * them.
 */
const storageKey = 'tandry_device_appearance_v1';
const settingsStore = createSettingsStore({
  read: () => getSecret(storageKey),
  write: (text) => setSecret(storageKey, text),
  isExistingInstall,
});

const prefetchedSettings = createPrefetch(settingsStore.load);
/** Loads the appearance settings as early as possible. */
export const prefetchAppearance = prefetchedSettings.prefetch;

/**
 * Returns a string rather than the list, because `useSyncExternalStore` compares results by
 * identity and a new array on each call would look like a constant change.
 */
const getDeviceLocale = () => getSystemLanguages()[0] ?? 'vi';

export function AppAppearanceProvider({ children }: { children: ReactNode }) {
  const systemTheme = useSyncExternalStore(onSystemColorSchemeChange, getSystemColorScheme, () => null);
  // The languages are read again when the app moves to or from the foreground, which picks up a
  // change made in the system settings meanwhile.
  const locale = useSyncExternalStore(onForegroundChange, getDeviceLocale, () => 'vi');
  const [accountDefaults, setAccountDefaults] = useState<AccountAppearanceDefaults>({});
  const { settings, ready, error, saving, update, retry } = useDeviceSettings();

  const { theme, language } = resolveAppearance(settings, accountDefaults, { theme: systemTheme, locale });
  const themeMode = resolveThemeMode(settings, accountDefaults);
  const colorSchemeId = resolveSettingsScheme(settings, accountDefaults);
  // The palette object itself serves as effect dependency and cache key below, so it must be
  // passed on as it is and not copied.
  const colors = colorSchemes[colorSchemeId][theme];

  // Sets the language before the first text is shown.
  useLayoutEffect(() => {
    i18n.setLanguage(language);
    setPageLanguage(language);
  }, [language]);
  useEffect(() => setQuestionStyle({ font: tandryNativeFamily, ...colors }), [colors]);
  useEffect(() => {
    // Waits for loading to end, since the colors before that may not be the ones the user chose.
    if (ready) setSystemBackground(colors.canvas);
  }, [ready, colors.canvas]);
  useEffect(() => {
    // A busy database also sets `ready`, so its message does not stay hidden behind the splash
    // screen.
    if (ready) hideSplash();
  }, [ready]);

  // `setAccountDefaults` and `i18n` are missing from the dependencies because they keep their
  // identity: one is a state setter, the other an imported object.
  const appearance = useMemo(
    () => ({
      settings,
      ready,
      error,
      saving,
      update,
      setAccountDefaults,
      retry,
      colorSchemeId,
      themeMode,
      theme,
      language,
      colors,
      i18n,
    }),
    [settings, ready, error, saving, update, retry, colorSchemeId, themeMode, theme, language, colors],
  );
  // Uses the style cache to derive the mobile colors, so the same palette gives the same object
  // again. A language change or a running save leaves this value untouched, and components that
  // read just the theme are not rendered for it.
  const themeContextValue = useMemo(
    () => ({ colors: getStyles(mobileThemeColors, colors), theme }),
    [colors, theme],
  );

  return (
    <AppearanceContext value={appearance}>
      <ThemeContext value={themeContextValue}>{ready ? children : null}</ThemeContext>
    </AppearanceContext>
  );
}

/** Loads and saves the appearance settings of this device. Changes are saved one at a time. */
function useDeviceSettings() {
  const [state, setState] = useState({
    settings: { version: 1 } as DeviceAppearanceSettings,
    ready: false,
    error: false,
  });
  // A counter, because saves can overlap. With two waiting, the end of the first leaves 1, and
  // `saving` stays true.
  const [pendingSaves, setPendingSaves] = useState(0);
  const [withLock] = useState(createLock);
  /** The stored settings, or null if they could not be read. */
  const savedSettings = useRef<DeviceAppearanceSettings | null>(null);
  // Identifies the newest load. If load 1 ends after load 2 has started, 1 no longer matches 2 and
  // its result is dropped.
  const latestLoadNumber = useRef(0);

  const retry = useCallback(async () => {
    latestLoadNumber.current += 1;
    const loadNumber = latestLoadNumber.current;
    // A failed load becomes null, which blocks updates and so protects the stored text from being
    // overwritten.
    const loadedSettings = await prefetchedSettings.take().catch(() => null);
    if (loadNumber !== latestLoadNumber.current) return;
    savedSettings.current = loadedSettings;
    // After a failure the displayed settings stay, and the app still becomes ready, with `error`
    // set.
    setState(({ settings }) => ({
      settings: loadedSettings ?? settings,
      ready: true,
      error: !loadedSettings,
    }));
  }, []);

  useEffect(() => {
    retry();
    return () => {
      // Makes a load that is still running outdated, so it changes nothing after unmounting.
      latestLoadNumber.current += 1;
    };
  }, [retry]);

  // If another browser tab blocks the database, the app shows a message.
  useEffect(() => onDatabaseBusy((busy) => busy && setState((state) => ({ ...state, ready: true }))), []);

  const update = useCallback(
    async (patch: Partial<Omit<DeviceAppearanceSettings, 'version'>>) => {
      // Checked before the counter goes up, so a refused update never shows as saving.
      if (!savedSettings.current) throw new Error('Settings are unavailable');
      setPendingSaves((count) => count + 1);
      try {
        await withLock(async () => {
          // Starts with the saved settings, because the displayed ones may be outdated.
          const newSettings: DeviceAppearanceSettings = { version: 1, ...savedSettings.current, ...patch };
          // Must come before the next two lines: if it throws, neither the saved nor the displayed
          // settings change, and the next update builds on the last successful save.
          await settingsStore.save(newSettings);
          savedSettings.current = newSettings;
          setState((state) => ({ ...state, settings: newSettings }));
        });
      } finally {
        setPendingSaves((count) => count - 1);
      }
    },
    [withLock],
  );

  return { ...state, saving: pendingSaves > 0, update, retry };
}

/** Returns the theme, the language and the colors of the app. */
export function useAppTheme(): AppAppearance {
  return requireProvider(use(AppearanceContext));
}

/** Returns the styles for the current colors. Define `factory` outside of components. */
export function useThemedStyles<Styles extends object>(factory: (colors: ThemePalette) => Styles): Styles {
  // Reads the full context, so components with this hook also render again when, for example, the
  // language or the saving state changes.
  return getStyles(factory, requireProvider(use(AppearanceContext)).colors);
}

/** Returns the current colors and the styles for them. Define `factory` outside of components. */
export function useMobileStyles<Styles extends object>(factory: (colors: MobileColors) => Styles) {
  const { colors, theme } = requireProvider(use(ThemeContext));
  return { colors, theme, styles: getStyles(factory, colors) };
}

function requireProvider<Value>(value: Value | null): Value {
  if (value === null) throw new Error('AppAppearanceProvider is missing');
  return value;
}

/**
 * Maps a factory to its palettes, and each palette to the finished styles. The weak keys let
 * entries disappear together with a factory or palette that is no longer used. An inline factory
 * would be a new key on each render and never find its styles.
 */
const stylesByFactory = new WeakMap<object, WeakMap<object, object>>();

/** Creates the styles only once for each palette. */
function getStyles<Colors extends object, Styles extends object>(
  factory: (colors: Colors) => Styles,
  colors: Colors,
): Styles {
  const stylesByPalette = stylesByFactory.get(factory) ?? new WeakMap<object, object>();
  stylesByFactory.set(factory, stylesByPalette);
  const styles = (stylesByPalette.get(colors) as Styles | undefined) ?? factory(colors);
  stylesByPalette.set(colors, styles);
  return styles;
}
