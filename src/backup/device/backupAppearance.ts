import { parseDeviceSettings } from '@/src/design/deviceSettings';

const appearanceFields = ['themeMode', 'languageMode', 'colorSchemeId'] as const;

type BackupAppearance = { [Field in (typeof appearanceFields)[number]]?: string | null };

/** Reads the theme, language and color scheme from a backup. Throws if a value is unknown. */
export function backupAppearance(value: unknown): BackupAppearance {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new Error('Invalid backup preferences');
  }
  const settings = value as Record<string, unknown>;
  const definedFields = appearanceFields
    .filter((field) => settings[field] != null)
    .map((field) => [field, settings[field]]);
  const settingsJson = JSON.stringify({ ...Object.fromEntries(definedFields), version: 1 });
  const { version: _, ...appearance } = parseDeviceSettings(settingsJson);
  const nullFields = appearanceFields
    .filter((field) => settings[field] === null)
    .map((field) => [field, null]);
  return { ...appearance, ...Object.fromEntries(nullFields) };
}
