import { fireEvent, screen } from '@testing-library/react-native';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { renderScreen } from '@/testing/renderScreen';
import { BackupSheet } from './BackupSheet';
import type { BackupMaking } from './useCreateBackup';

test('a password that is shown is still one for the keyboard, which neither learns nor changes it', async () => {
  const making = { busy: null, result: null, sheetOpen: true, closeSheet() {}, openSheet() {}, make() {} };
  await renderScreen(
    <AppAppearanceProvider>
      <BackupSheet making={making as unknown as BackupMaking} />
    </AppAppearanceProvider>,
  );
  await fireEvent.press(screen.getAllByRole('button', { name: 'Hiện mật khẩu' })[0]!);
  const asPassword = { secureTextEntry: false, autoCorrect: false, keyboardType: 'visible-password' };
  for (const name of ['Mật khẩu file', 'Nhập lại'])
    expect(screen.getByLabelText(name).props).toMatchObject(asPassword);
});
