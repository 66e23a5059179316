import { cacheFolder, listFolder, writeText } from '@/src/platform/files';
import { picks } from '@/testing/platform/picker';
import { backupValidationMessage, chooseFile } from './chooseBackupFile';

const sealed = '{"format":"tandry-guest-backup-v1","ciphertext":"AAAA"}';
const plain = '{\n  "format": "tandry-export-v1",\n  "note": "\\"format\\":\\"tandry-backup-v1\\""\n}';
const filled = (text: string, size: number) => text.padEnd(size);

test.each([
  ['ban-sao (1).tandry.txt', sealed, 'mật khẩu', true],
  ['ban-sao.TANDRY', sealed, '', 'passwordRequired'],
  ['ban-sao', filled(sealed, 11_000_001), 'mật khẩu', true],
  ['ban-sao.tandry', filled(sealed, 100_000_001), 'mật khẩu', 'fileTooLarge'],
  ['tandry-export.json', filled(plain, 11_000_000), '', false],
  ['tandry-export.tandry', plain, '', false],
  ['damaged.tandry', '', '', 'passwordRequired'],
  ['video.mp4', filled('', 11_000_001), 'mật khẩu', 'fileTooLarge'],
])('%s is what is in it', async (name, text, password, expected) => {
  const uri = `${cacheFolder}DocumentPicker/1`;
  await writeText(uri, text);
  picks.file = { uri, name };
  const outcome = await chooseFile(password, () => true).then(
    (file) => file?.isSealed,
    (error: Error) => error.message,
  );
  expect(outcome).toBe(expected);
  expect(await listFolder(`${cacheFolder}DocumentPicker/`)).toEqual([]);
});

test('a full disk is not taken for a fault of the file', () => {
  const full = Object.assign(new Error('No room.'), { name: 'QuotaExceededError' });
  expect([full, new Error('fileTooLarge'), null].map(backupValidationMessage)).toEqual([
    'diskFull',
    'fileTooLarge',
    'validationFailed',
  ]);
});
