import { parseDeviceSettings } from '@/src/design/deviceSettings';

const fields = ['themeMode', 'languageMode', 'colorSchemeId'] as const;

type BackupAppearance = { [Field in (typeof fields)[number]]?: string | null };

/** The appearance within a profile or preferences. Fails for one that this version doesn't know. */
export function backupAppearance(value: unknown): BackupAppearance {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new Error('Invalid backup preferences');
  }
  const given = value as Record<string, unknown>;
  const chosen = fields.filter((field) => given[field] != null).map((field) => [field, given[field]]);
  const text = JSON.stringify({ ...Object.fromEntries(chosen), version: 1 });
  const { version: _, ...appearance } = parseDeviceSettings(text);
  const unset = fields.filter((field) => given[field] === null).map((field) => [field, null]);
  return { ...appearance, ...Object.fromEntries(unset) };
}
