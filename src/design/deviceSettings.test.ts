/*
 * Checks how device settings are parsed, stored and combined with account and system values. The
 * store tests use an in-memory replacement for the storage, while the test for earlier use of the
 * app works with the fake phone. The last tables fix the order of precedence: device first, then
 * account, then system.
 */
import { openDatabase } from '@/src/platform/database';
import { setSecret } from '@/src/platform/secrets';
import { wipePhone } from '@/testing/testPhone';
import {
  createSettingsStore,
  type DeviceAppearanceSettings,
  isExistingInstall,
  parseDeviceSettings,
  resolveAppearance,
  resolveSettingsScheme,
} from './deviceSettings';

// Values are compared exactly: a version given as a string, a null and a different letter case are
// all rejected. Leaving a field out is the way to say that nothing was chosen.
test.each([
  ['null', 'Invalid device settings'],
  ['[]', 'Invalid device settings'],
  ['1', 'Invalid device settings'],
  ['{"version":2}', 'Unsupported device settings'],
  ['{"version":"1"}', 'Unsupported device settings'],
  ['{"version":1,"themeMode":"auto"}', 'Unsupported device settings'],
  ['{"version":1,"themeMode":null}', 'Unsupported device settings'],
  ['{"version":1,"languageMode":"EN"}', 'Unsupported device settings'],
  ['{"version":1,"languageMode":"en-us"}', 'Unsupported device settings'],
  ['{"version":1,"colorSchemeId":"Ocean"}', 'Invalid color scheme'],
  ['{"version":1,"colorSchemeId":null}', 'Invalid color scheme'],
  [`{"version":1,"colorSchemeId":"${'a'.repeat(65)}"}`, 'Invalid color scheme'],
])('rejects the invalid settings %s', (text, message) => {
  expect(() => parseDeviceSettings(text)).toThrow(message);
});

// No stored text counts as empty settings, whereas broken JSON throws. "forest" passes here
// because parsing does not require a known color scheme; an unknown one is replaced later, when
// the colors are chosen.
test('ignores unknown fields in stored settings', () => {
  expect(parseDeviceSettings(null)).toEqual({ version: 1 });
  expect(
    parseDeviceSettings('{"extra":1,"colorSchemeId":"forest","languageMode":"en-US","version":1}'),
  ).toEqual({ version: 1, languageMode: 'en-US', colorSchemeId: 'forest' });
  expect(() => parseDeviceSettings('{')).toThrow(SyntaxError);
});

/**
 * Builds a store whose reads return the latest written text, or `stored` before the first write.
 * `written` lists the successful writes in order.
 */
function createMemoryStore(hasData: boolean, stored: string | null = null) {
  const written: string[] = [];
  const store = createSettingsStore({
    read: async () => written.at(-1) ?? stored,
    write: async (text) => {
      // Simulates a full disk for one particular color scheme, so a test can let a single save
      // fail among others.
      if (text.includes('"nomad"')) throw new Error('disk full');
      written.push(text);
    },
    isExistingInstall: async () => hasData,
  });
  return { store, written };
}

// A new installation stores its defaults as explicit choices. An existing one stores just the
// version, which leaves room for the account defaults.
test('uses the "paper" colors in a new installation', async () => {
  const fresh = createMemoryStore(false);
  await fresh.store.load();
  expect(fresh.written).toEqual(['{"version":1,"colorSchemeId":"paper","themeMode":"system"}']);
  const existing = createMemoryStore(true);
  await existing.store.load();
  expect(existing.written).toEqual(['{"version":1}']);
});

test('saves settings in the right order, even if one save fails', async () => {
  const { store, written } = createMemoryStore(true, '{"version":1}');
  // The saves are started without waiting, so their order depends on the store and not on the
  // test.
  const first = store.save({ version: 1, themeMode: 'dark' });
  const failing = store.save({ version: 1, colorSchemeId: 'nomad' });
  // Each save replaces the whole settings. The dark theme of the first save is therefore gone, and
  // the undefined field does not appear in the JSON text.
  const last = store.save({ version: 1, colorSchemeId: 'ocean', themeMode: undefined });
  await expect(store.save({ version: 1, colorSchemeId: 'Ocean' })).rejects.toThrow('Invalid color scheme');
  // The load must see the last save, although one before it failed.
  await expect(store.load()).resolves.toEqual({ version: 1, colorSchemeId: 'ocean' });
  await expect(Promise.allSettled([first, failing, last])).resolves.toMatchObject([
    { status: 'fulfilled' },
    { status: 'rejected' },
    { status: 'fulfilled' },
  ]);
  expect(written).toEqual(['{"version":1,"themeMode":"dark"}', '{"version":1,"colorSchemeId":"ocean"}']);
});

test('detects whether the app was used on this device before', async () => {
  expect(await isExistingInstall()).toBe(false);
  // Opening the database creates it, and that alone marks the device as used.
  await (await openDatabase('tandry-keepsakes.db')).close();
  expect(await isExistingInstall()).toBe(true);

  // Removes the database again, so the next check depends on the secret alone.
  wipePhone();
  expect(await isExistingInstall()).toBe(false);
  await setSecret('tandry_local_mode_v1', '');
  expect(await isExistingInstall()).toBe(true);
});

const settings = (patch: Partial<DeviceAppearanceSettings> = {}) => ({ version: 1 as const, ...patch });

// A "system" choice on the device goes straight to the system theme and skips the account's
// "dark". If the system reports no theme, the result is light.
test.each([
  [settings({ themeMode: 'dark' }), { themeMode: 'light' }, 'light', 'dark'],
  [settings(), { themeMode: 'system' }, 'dark', 'dark'],
  [settings({ themeMode: 'system' }), { themeMode: 'dark' }, 'light', 'light'],
  [settings(), {}, 'light', 'light'],
  [settings(), { themeMode: null }, null, 'light'],
] as const)(
  'selects the theme from the device settings %j and the account settings %j',
  (device, account, theme, resolved) => {
    expect(resolveAppearance(device, account, { theme, locale: 'vi' }).theme).toBe(resolved);
  },
);

// A "system" choice in the account likewise outranks the account's own locale. The unsupported
// "fr" on the device gives "vi", even though account and system both say English.
test.each([
  [settings({ languageMode: 'system' }), { locale: 'vi' }, 'en-GB', 'en'],
  [settings(), { locale: 'en' }, 'vi-VN', 'en'],
  [settings(), { languageMode: 'system', locale: 'en' }, 'vi-VN', 'vi'],
  [settings({ languageMode: 'fr' }), { locale: 'en' }, 'en', 'vi'],
  [settings(), {}, 'en-US', 'en'],
])(
  'selects the language from the device settings %j and the account settings %j',
  (device, account, locale, resolved) => {
    expect(resolveAppearance(device, account, { theme: null, locale }).language).toBe(resolved);
  },
);

test('uses the "paper" colors if the stored color scheme is unknown', () => {
  // An unknown scheme on the device leads to "paper" and not to the account's "ocean"; the account
  // counts when the device has no choice at all.
  expect(resolveSettingsScheme(settings({ colorSchemeId: 'forest' }), { colorSchemeId: 'ocean' })).toBe(
    'paper',
  );
  expect(resolveSettingsScheme(settings(), { colorSchemeId: 'ocean' })).toBe('ocean');
});
