import { normalizeLanguage } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { databaseExists } from '@/src/platform/database';
import { createLock } from '@/src/platform/locks';
import { getSecret } from '@/src/platform/secrets';
import { type ColorSchemeId, resolveColorScheme } from './palettes';

export type ThemeMode = 'system' | 'light' | 'dark';

/** What was chosen on this phone. A field that is absent leaves the choice to the account. */
export interface DeviceAppearanceSettings {
  version: 1;
  themeMode?: ThemeMode;
  /** "system" or a language tag. */
  languageMode?: string;
  colorSchemeId?: string;
}

/** What the signed-in profile suggests. */
export interface AccountAppearanceDefaults {
  locale?: string | null;
  themeMode?: string | null;
  languageMode?: string | null;
  colorSchemeId?: string | null;
}

const isThemeMode = (value: unknown): value is ThemeMode =>
  value === 'system' || value === 'light' || value === 'dark';

const isLanguageMode = (value: unknown): value is string =>
  typeof value === 'string' && /^(system|[a-z]{2,3}(-[A-Z]{2})?)$/.test(value);

const isSchemeId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][a-z0-9_-]{0,63}$/.test(value);

/** Reads a stored document strictly: what this version doesn't understand must not be guessed at. */
export function parseDeviceSettings(text: string | null): DeviceAppearanceSettings {
  if (text === null) return { version: 1 };
  const stored: unknown = JSON.parse(text);
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) {
    throw new Error('Invalid device settings');
  }
  const { version, themeMode, languageMode, colorSchemeId } = stored as Record<string, unknown>;
  const settings: DeviceAppearanceSettings = { version: 1 };
  if (version !== 1) throw new Error('Unsupported device settings');
  if (themeMode !== undefined) {
    if (!isThemeMode(themeMode)) throw new Error('Unsupported device settings');
    settings.themeMode = themeMode;
  }
  if (languageMode !== undefined) {
    if (!isLanguageMode(languageMode)) throw new Error('Unsupported device settings');
    settings.languageMode = languageMode;
  }
  if (colorSchemeId !== undefined) {
    if (!isSchemeId(colorSchemeId)) throw new Error('Invalid color scheme');
    settings.colorSchemeId = colorSchemeId;
  }
  return settings;
}

interface SettingsAccess {
  read(): Promise<string | null>;
  write(text: string): Promise<void>;
  isExistingInstall?(): Promise<boolean>;
}

export function createSettingsStore({ read, write, isExistingInstall }: SettingsAccess) {
  const inTurn = createLock();
  return {
    load: (): Promise<DeviceAppearanceSettings> =>
      inTurn(async () => {
        const text = await read();
        if (text !== null || !isExistingInstall) return parseDeviceSettings(text);
        // A new phone starts in paper. One that held data before keeps following its account.
        const first: DeviceAppearanceSettings = (await isExistingInstall())
          ? { version: 1 }
          : { version: 1, colorSchemeId: 'paper', themeMode: 'system' };
        await write(JSON.stringify(first));
        return first;
      }),

    async save(settings: DeviceAppearanceSettings): Promise<void> {
      const text = JSON.stringify(parseDeviceSettings(JSON.stringify(settings)));
      await inTurn(() => write(text));
    },
  };
}

const databases = [
  'tandry-offline.db',
  'tandry-sync.db',
  'tandry-capture.db',
  'tandry-guest-receipts.db',
  'tandry-keepsakes.db',
];

/** Whether the app held data on this phone before its appearance was ever chosen. */
export async function isExistingInstall(): Promise<boolean> {
  if ((await getSecret('tandry_local_mode_v1')) !== null) return true;
  return (await Promise.all(databases.map(databaseExists))).includes(true);
}

interface SystemAppearance {
  theme: 'light' | 'dark' | null;
  locale: string;
}

/** The phone's choice comes first, then the account's, then the system's; "system" ends the search. */
export function resolveAppearance(
  device: DeviceAppearanceSettings,
  account: AccountAppearanceDefaults,
  system: SystemAppearance,
): { theme: 'light' | 'dark'; language: Language } {
  const themeMode = device.themeMode ?? account.themeMode;
  const languageMode = device.languageMode ?? account.languageMode;
  return {
    theme: themeMode === 'light' || themeMode === 'dark' ? themeMode : (system.theme ?? 'light'),
    language: normalizeLanguage(
      languageMode === 'system' ? system.locale : (languageMode ?? account.locale ?? system.locale),
    ),
  };
}

/** The mode in force, which the appearance screen marks as chosen. */
export function resolveThemeMode(
  device: DeviceAppearanceSettings,
  account: AccountAppearanceDefaults,
): ThemeMode {
  const mode = device.themeMode ?? account.themeMode;
  return isThemeMode(mode) ? mode : 'system';
}

export function resolveSettingsScheme(
  device: DeviceAppearanceSettings,
  account: AccountAppearanceDefaults,
): ColorSchemeId {
  return resolveColorScheme(device.colorSchemeId ?? account.colorSchemeId);
}
