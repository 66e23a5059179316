/*
 * Runs the real appearance provider against a fake device and fake secret storage. A small probe
 * component renders one translated text and copies the current context value into `app`, so the
 * tests can check both the screen and the value. Changes go through `act`, so that React has
 * rendered again before the next check reads `app`.
 */
import { act, render, screen } from '@testing-library/react-native';
import { StyleSheet, Text } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { setSecret } from '@/src/platform/secrets';
import { fakeDevice, setForeground, setSystemColorScheme } from '@/testing/platform/device';
import { failSecrets, storedSecrets } from '@/testing/platform/secrets';
import { wipePhone } from '@/testing/testPhone';
import { type AppAppearance, AppAppearanceProvider, useAppTheme, useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

/**
 * Must equal the storage key in appearance.tsx, because the tests read and write the stored text
 * directly.
 */
const key = 'tandry_device_appearance_v1';
/**
 * Holds the value of the latest render. Read it again after each change, since an older copy keeps
 * the old settings.
 */
let app: AppAppearance;
let createdStyles = 0;

/**
 * Counts its own calls, which shows when the style cache had to build something. It is defined
 * once at module level, so the cache sees the same key on every render.
 */
const makeStyles = (colors: MobileColors) => {
  createdStyles += 1;
  return StyleSheet.create({ text: { color: colors.text } });
};

function Probe() {
  app = useAppTheme();
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  return <Text style={styles.text}>{t('Quay lại')}</Text>;
}

const start = () => render(<Probe />, { wrapper: AppAppearanceProvider });

// Secrets, simulated failures and device values outlive a single test, so all three are reset
// here.
beforeEach(() => {
  wipePhone();
  failSecrets(null);
  Object.assign(fakeDevice, { languages: ['vi-VN'], colorScheme: 'light', splash: 'held', background: null });
});

test('uses the system’s theme and language at the first start', async () => {
  Object.assign(fakeDevice, { languages: ['en-GB'], colorScheme: 'dark' });
  await start();
  expect(screen.getByText('Back')).toHaveStyle({ color: '#F7EEE7' });
  expect(app).toMatchObject({ ready: true, error: false, colorSchemeId: 'paper', themeMode: 'system' });
  expect(fakeDevice).toMatchObject({ splash: 'hidden', background: '#211C23' });
});

test('the settings of the device are more important than those of the account', async () => {
  // This entry makes the device count as an existing installation. A new one would store "paper"
  // and "system" as its own choices, and these would hide the account defaults used below.
  await setSecret('tandry_local_mode_v1', '1');
  await start();
  await act(() => setSystemColorScheme('dark'));
  expect(app.theme).toBe('dark');
  await act(() => app.setAccountDefaults({ themeMode: 'light', colorSchemeId: 'rose', locale: 'en' }));
  expect(app).toMatchObject({ theme: 'light', colorSchemeId: 'rose', language: 'en' });
  await act(() => app.update({ languageMode: 'vi' }));
  expect(screen.getByText('Quay lại')).toBeTruthy();
  // Without account defaults the theme falls back to the dark system theme and the colors to
  // "paper". The language stays "vi", because the device stores that choice itself.
  await act(() => app.setAccountDefaults({}));
  expect(app).toMatchObject({ theme: 'dark', colorSchemeId: 'paper', language: 'vi' });
});

test('uses the new system language when the user returns to the app', async () => {
  await start();
  // Changing the list notifies nobody; the provider reads it again when the foreground event
  // arrives.
  fakeDevice.languages = ['en-US'];
  await act(() => setForeground(true));
  expect(screen.getByText('Back')).toBeTruthy();
});

test('saves all settings when the user changes them quickly', async () => {
  await start();
  await act(async () => {
    // All three updates start before any is awaited. The second fails on the capital letter, and
    // the third must still run and build on the dark theme saved by the first.
    const choices = [
      app.update({ themeMode: 'dark' }),
      app.update({ colorSchemeId: 'Ocean' }),
      app.update({ colorSchemeId: 'ocean' }),
    ];
    await expect(choices[1]).rejects.toThrow('Invalid color scheme');
    await Promise.all([choices[0], choices[2]]);
  });
  expect(app).toMatchObject({ theme: 'dark', colorSchemeId: 'ocean', saving: false });
  expect(storedSecrets.get(key)).toBe('{"version":1,"themeMode":"dark","colorSchemeId":"ocean"}');
});

test('does not overwrite invalid stored settings', async () => {
  storedSecrets.set(key, '{"version":1,"colorSchemeId":"OCEAN"}');
  await start();
  expect(app).toMatchObject({ ready: true, error: true, colorSchemeId: 'paper' });
  // Needs no `act`, because the update throws before it changes any React state.
  await expect(app.update({ themeMode: 'dark' })).rejects.toThrow('Settings are unavailable');
  expect(storedSecrets.get(key)).toBe('{"version":1,"colorSchemeId":"OCEAN"}');

  storedSecrets.set(key, '{"version":1,"colorSchemeId":"ocean"}');
  await act(() => app.retry());
  expect(app).toMatchObject({ error: false, colorSchemeId: 'ocean' });
});

test('creates styles only once for each color palette', async () => {
  await start();
  await act(() => app.update({ colorSchemeId: 'nomad' }));
  // Both palettes have been used by now, so neither the language change nor the two color changes
  // may build styles again.
  createdStyles = 0;
  await act(() => app.update({ languageMode: 'en' }));
  await act(() => app.update({ colorSchemeId: 'paper' }));
  await act(() => app.update({ colorSchemeId: 'nomad' }));
  expect(createdStyles).toBe(0);
});

test('throws an error if AppAppearanceProvider is missing', async () => {
  // React reports errors thrown while rendering to the console, so the expected one is silenced
  // here.
  const consoleError = jest.spyOn(console, 'error').mockImplementation(() => {});
  await expect(async () => render(<Probe />)).rejects.toThrow('AppAppearanceProvider is missing');
  consoleError.mockRestore();
});
