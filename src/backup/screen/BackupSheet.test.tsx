import { fireEvent, screen } from '@testing-library/react-native';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { renderScreen } from '@/testing/renderScreen';
import { BackupSheet } from './BackupSheet';
import type { BackupState } from './useCreateBackup';

test('turns off autocorrect for a visible password', async () => {
  const backupState = {
    busy: null,
    result: null,
    sheetOpen: true,
    closeSheet() {},
    openSheet() {},
    createBackup() {},
  };
  await renderScreen(
    <AppAppearanceProvider>
      <BackupSheet backupState={backupState as unknown as BackupState} />
    </AppAppearanceProvider>,
  );
  await fireEvent.press(screen.getAllByRole('button', { name: 'Hiện mật khẩu' })[0]!);
  const passwordProps = { secureTextEntry: false, autoCorrect: false, keyboardType: 'visible-password' };
  for (const name of ['Mật khẩu file', 'Nhập lại'])
    expect(screen.getByLabelText(name).props).toMatchObject(passwordProps);
});
