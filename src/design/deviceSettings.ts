/*
 * Checks, stores and combines the appearance choices of the device. Stored text goes through
 * `parseDeviceSettings` when it is loaded and again before it is saved, so both directions follow
 * the same rules. The store runs its storage access under one lock, and the first load from an
 * empty storage may also write initial settings. The resolve functions then merge the device's
 * settings with the account's and, for theme and language, with the system's. In them a missing
 * field means "ask the next source", while "system" is a choice that stops the search.
 */
import { normalizeLanguage } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { databaseExists } from '@/src/platform/database';
import { createLock } from '@/src/platform/locks';
import { getSecret } from '@/src/platform/secrets';
import { type ColorSchemeId, resolveColorScheme } from './palettes';

export type ThemeMode = 'system' | 'light' | 'dark';

/** The appearance settings of this device. If a setting is missing, the account's setting is used. */
export interface DeviceAppearanceSettings {
  version: 1;
  themeMode?: ThemeMode;
  /** "system" or a language code, such as "vi". */
  languageMode?: string;
  /**
   * Parsing checks only the form of this id. `resolveColorScheme` turns it into a `ColorSchemeId`
   * later.
   */
  colorSchemeId?: string;
}

/** The appearance settings of the signed-in user's profile. */
export interface AccountAppearanceDefaults {
  /**
   * Used for the language only if neither the device nor the account has a language mode.
   */
  locale?: string | null;
  /**
   * Not validated, unlike the device's value. The resolve functions treat an unknown mode like
   * "system".
   */
  themeMode?: string | null;
  languageMode?: string | null;
  colorSchemeId?: string | null;
}

const isThemeMode = (value: unknown): value is ThemeMode =>
  value === 'system' || value === 'light' || value === 'dark';

/**
 * Accepts "system", "vi" and "pt-BR", but not "VI" or "zh-Hans".
 */
const isLanguageMode = (value: unknown): value is string =>
  typeof value === 'string' && /^(system|[a-z]{2,3}(-[A-Z]{2})?)$/.test(value);

const isColorSchemeId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][a-z0-9_-]{0,63}$/.test(value);

/** Parses stored settings. Throws if they contain values that this version doesn't support. */
export function parseDeviceSettings(text: string | null): DeviceAppearanceSettings {
  // Nothing stored is a valid state, but an empty string isn't: `JSON.parse` throws on it.
  if (text === null) return { version: 1 };
  const parsedSettings: unknown = JSON.parse(text);
  // `typeof` is also "object" for null and arrays, so both need their own check.
  if (typeof parsedSettings !== 'object' || parsedSettings === null || Array.isArray(parsedSettings)) {
    throw new Error('Invalid device settings');
  }
  const { version, themeMode, languageMode, colorSchemeId } = parsedSettings as Record<string, unknown>;
  // Copying field by field drops unknown keys: `{"version":1,"x":2}` becomes `{ version: 1 }`.
  const settings: DeviceAppearanceSettings = { version: 1 };
  if (version !== 1) throw new Error('Unsupported device settings');
  // Only a missing field is skipped. A stored null fails the check and throws.
  if (themeMode !== undefined) {
    if (!isThemeMode(themeMode)) throw new Error('Unsupported device settings');
    settings.themeMode = themeMode;
  }
  if (languageMode !== undefined) {
    if (!isLanguageMode(languageMode)) throw new Error('Unsupported device settings');
    settings.languageMode = languageMode;
  }
  if (colorSchemeId !== undefined) {
    if (!isColorSchemeId(colorSchemeId)) throw new Error('Invalid color scheme');
    settings.colorSchemeId = colorSchemeId;
  }
  return settings;
}

interface SettingsStorage {
  read(): Promise<string | null>;
  write(text: string): Promise<void>;
  /**
   * Without this function, loading from an empty storage returns `{ version: 1 }` and writes
   * nothing.
   */
  isExistingInstall?(): Promise<boolean>;
}

/**
 * The lock spans the read in `load` and its write of the initial settings. Without it, a `save`
 * that lands between the two would be overwritten.
 */
export function createSettingsStore({ read, write, isExistingInstall }: SettingsStorage) {
  const withLock = createLock();
  return {
    load: (): Promise<DeviceAppearanceSettings> =>
      withLock(async () => {
        const text = await read();
        if (text !== null || !isExistingInstall) return parseDeviceSettings(text);
        // Only new installations start with the "paper" colors.
        const initialSettings: DeviceAppearanceSettings = (await isExistingInstall())
          ? { version: 1 }
          : { version: 1, colorSchemeId: 'paper', themeMode: 'system' };
        // Once this is stored, later loads no longer ask `isExistingInstall`, whose answer could
        // change as soon as the app has created a database.
        await write(JSON.stringify(initialSettings));
        return initialSettings;
      }),

    async save(settings: DeviceAppearanceSettings): Promise<void> {
      // The round trip removes undefined fields and unknown keys. Invalid settings throw here,
      // before the storage is touched.
      const text = JSON.stringify(parseDeviceSettings(JSON.stringify(settings)));
      await withLock(() => write(text));
    },
  };
}

const databaseNames = [
  'tandry-offline.db',
  'tandry-sync.db',
  'tandry-capture.db',
  'tandry-guest-receipts.db',
  'tandry-keepsakes.db',
];

/** Whether the app was used on this device before. */
export async function isExistingInstall(): Promise<boolean> {
  if ((await getSecret('tandry_local_mode_v1')) !== null) return true;
  // One existing database is enough. If a check rejects, the whole call rejects.
  return (await Promise.all(databaseNames.map(databaseExists))).includes(true);
}

interface SystemAppearance {
  theme: 'light' | 'dark' | null;
  locale: string;
}

/** Returns the theme and language. The settings of the device are more important than those of the account. */
export function resolveAppearance(
  device: DeviceAppearanceSettings,
  account: AccountAppearanceDefaults,
  system: SystemAppearance,
): { theme: 'light' | 'dark'; language: Language } {
  // A device set to "system" wins over an account set to "dark": with a light system theme, the
  // result is "light".
  const themeMode = device.themeMode ?? account.themeMode;
  // With "system", the account's locale is skipped. If both modes are missing, an account locale
  // of "vi" wins over the system's locale.
  const languageMode = device.languageMode ?? account.languageMode;
  return {
    theme: themeMode === 'light' || themeMode === 'dark' ? themeMode : (system.theme ?? 'light'),
    language: normalizeLanguage(
      languageMode === 'system' ? system.locale : (languageMode ?? account.locale ?? system.locale),
    ),
  };
}

/** Returns the theme mode that is selected on the appearance screen. */
export function resolveThemeMode(
  device: DeviceAppearanceSettings,
  account: AccountAppearanceDefaults,
): ThemeMode {
  // An unknown account value selects "system", which matches the theme that `resolveAppearance`
  // picks for it.
  const selectedMode = device.themeMode ?? account.themeMode;
  return isThemeMode(selectedMode) ? selectedMode : 'system';
}

export function resolveSettingsScheme(
  device: DeviceAppearanceSettings,
  account: AccountAppearanceDefaults,
): ColorSchemeId {
  return resolveColorScheme(device.colorSchemeId ?? account.colorSchemeId);
}
