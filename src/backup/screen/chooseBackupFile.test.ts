import { cacheFolder, listFolder, writeText } from '@/src/platform/files';
import { fakePicker } from '@/testing/platform/picker';
import { backupValidationMessage, chooseBackupFile } from './chooseBackupFile';

const encryptedText = '{"format":"tandry-guest-backup-v1","ciphertext":"AAAA"}';
const exportText = '{\n  "format": "tandry-export-v1",\n  "note": "\\"format\\":\\"tandry-backup-v1\\""\n}';
const padText = (text: string, size: number) => text.padEnd(size);

test.each([
  ['ban-sao (1).tandry.txt', encryptedText, 'mật khẩu', true],
  ['ban-sao.TANDRY', encryptedText, '', 'passwordRequired'],
  ['ban-sao', padText(encryptedText, 11_000_001), 'mật khẩu', true],
  ['ban-sao.tandry', padText(encryptedText, 100_000_001), 'mật khẩu', 'fileTooLarge'],
  ['tandry-export.json', padText(exportText, 11_000_000), '', false],
  ['tandry-export.tandry', exportText, '', false],
  ['damaged.tandry', '', '', 'passwordRequired'],
  ['video.mp4', padText('', 11_000_001), 'mật khẩu', 'fileTooLarge'],
])('checks whether the user has chosen a valid backup file: %s', async (name, text, password, expected) => {
  const uri = `${cacheFolder}DocumentPicker/1`;
  await writeText(uri, text);
  fakePicker.file = { uri, name };
  const result = await chooseBackupFile(password, () => true).then(
    (file) => file?.isEncrypted,
    (error: Error) => error.message,
  );
  expect(result).toBe(expected);
  expect(await listFolder(`${cacheFolder}DocumentPicker/`)).toEqual([]);
});

test('shows an error if the disk is full', () => {
  const diskFullError = Object.assign(new Error('No room.'), { name: 'QuotaExceededError' });
  expect([diskFullError, new Error('fileTooLarge'), null].map(backupValidationMessage)).toEqual([
    'diskFull',
    'fileTooLarge',
    'validationFailed',
  ]);
});
