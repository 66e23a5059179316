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
  /** The stored settings could not be read; until a retry succeeds nothing can be changed. */
  error: boolean;
  saving: boolean;
  update(patch: Partial<Omit<DeviceAppearanceSettings, 'version'>>): Promise<void>;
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

const AppearanceContext = createContext<AppAppearance | null>(null);
/** Apart from the rest, so that a save in progress doesn't redraw every component. */
const ThemeContext = createContext<Theme | null>(null);

const storageKey = 'tandry_device_appearance_v1';
const settingsStore = createSettingsStore({
  read: () => getSecret(storageKey),
  write: (text) => setSecret(storageKey, text),
  isExistingInstall,
});

const firstSettings = createPrefetch(settingsStore.load);
/** For the start, when nothing can be drawn without them. */
export const prefetchAppearance = firstSettings.prefetch;

const deviceLocale = () => getSystemLanguages()[0] ?? 'vi';

export function AppAppearanceProvider({ children }: { children: ReactNode }) {
  const systemTheme = useSyncExternalStore(onSystemColorSchemeChange, getSystemColorScheme, () => null);
  const locale = useSyncExternalStore(onForegroundChange, deviceLocale, () => 'vi');
  const [account, setAccountDefaults] = useState<AccountAppearanceDefaults>({});
  const { settings, ready, error, saving, update, retry } = useDeviceSettings();

  const { theme, language } = resolveAppearance(settings, account, { theme: systemTheme, locale });
  const themeMode = resolveThemeMode(settings, account);
  const colorSchemeId = resolveSettingsScheme(settings, account);
  const colors = colorSchemes[colorSchemeId][theme];

  // Before the browser or the phone paints, so that no frame speaks the wrong language.
  useLayoutEffect(() => {
    i18n.switchTo(language);
    setPageLanguage(language);
  }, [language]);
  useEffect(() => setQuestionStyle({ font: tandryNativeFamily, ...colors }), [colors]);
  useEffect(() => {
    if (ready) setSystemBackground(colors.canvas);
  }, [ready, colors.canvas]);
  useEffect(() => {
    if (ready) hideSplash();
  }, [ready]);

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
  const themed = useMemo(() => ({ colors: stylesOf(mobileThemeColors, colors), theme }), [colors, theme]);

  return (
    <AppearanceContext value={appearance}>
      <ThemeContext value={themed}>{ready ? children : null}</ThemeContext>
    </AppearanceContext>
  );
}

/** The settings of this phone, with one queue of changes in front of the store. */
function useDeviceSettings() {
  const [state, setState] = useState({
    settings: { version: 1 } as DeviceAppearanceSettings,
    ready: false,
    error: false,
  });
  const [waiting, setWaiting] = useState(0);
  const [inTurn] = useState(createLock);
  /** What the store holds; null while that is unknown. */
  const saved = useRef<DeviceAppearanceSettings | null>(null);
  const latestLoad = useRef(0);

  const retry = useCallback(async () => {
    latestLoad.current += 1;
    const load = latestLoad.current;
    const loaded = await firstSettings.take().catch(() => null);
    if (load !== latestLoad.current) return;
    saved.current = loaded;
    setState(({ settings }) => ({ settings: loaded ?? settings, ready: true, error: !loaded }));
  }, []);

  useEffect(() => {
    retry();
    return () => {
      latestLoad.current += 1;
    };
  }, [retry]);

  // The first load looks at the databases. Where another tab holds them, the app must be drawn to say so.
  useEffect(() => onDatabaseBusy((busy) => busy && setState((state) => ({ ...state, ready: true }))), []);

  const update = useCallback(
    async (patch: Partial<Omit<DeviceAppearanceSettings, 'version'>>) => {
      if (!saved.current) throw new Error('Settings are unavailable');
      setWaiting((count) => count + 1);
      try {
        await inTurn(async () => {
          // Onto what was saved last, not onto what is on screen: quick choices add up.
          const next: DeviceAppearanceSettings = { version: 1, ...saved.current, ...patch };
          await settingsStore.save(next);
          saved.current = next;
          setState((state) => ({ ...state, settings: next }));
        });
      } finally {
        setWaiting((count) => count - 1);
      }
    },
    [inTurn],
  );

  return { ...state, saving: waiting > 0, update, retry };
}

/** Theme, language, palette and the choices behind them. */
export function useAppTheme(): AppAppearance {
  return provided(use(AppearanceContext));
}

/** The styles that a factory makes of the palette. Factories are module constants. */
export function useThemedStyles<Styles extends object>(factory: (colors: ThemePalette) => Styles): Styles {
  return stylesOf(factory, provided(use(AppearanceContext)).colors);
}

/**
 * The palette under all its names, and the styles that a factory makes of it:
 * `const { colors, styles } = useMobileStyles(makeStyles)`, where `makeStyles` is a module constant.
 */
export function useMobileStyles<Styles extends object>(factory: (colors: MobileColors) => Styles) {
  const { colors, theme } = provided(use(ThemeContext));
  return { colors, theme, styles: stylesOf(factory, colors) };
}

function provided<Value>(value: Value | null): Value {
  if (value === null) throw new Error('AppAppearanceProvider is missing');
  return value;
}

const madeStyles = new WeakMap<object, WeakMap<object, object>>();

/** One set of styles a palette for the whole app: a thousand rows share it, and a known theme is back at once. */
function stylesOf<Colors extends object, Styles extends object>(
  factory: (colors: Colors) => Styles,
  colors: Colors,
): Styles {
  const byPalette = madeStyles.get(factory) ?? new WeakMap<object, object>();
  madeStyles.set(factory, byPalette);
  const styles = (byPalette.get(colors) as Styles | undefined) ?? factory(colors);
  byPalette.set(colors, styles);
  return styles;
}
