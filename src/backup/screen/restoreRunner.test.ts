import { backupValidationMessage } from './chooseBackupFile';
import { createRestoreRunner, refreshRestoredProviders } from './restoreRunner';

const fail = async () => {
  throw new Error('no');
};
const isCurrent = () => true;

test('restores a backup file only once', async () => {
  const restore = jest.fn(async () => {});
  const run = createRestoreRunner();
  const first = run({ isCurrent, restore, refresh: fail });
  await expect(run({ isCurrent, restore, refresh: fail })).resolves.toBe('busy');
  await expect(first).resolves.toBe('refresh-failed');
  await expect(run({ isCurrent, restore, refresh: restore })).resolves.toBe('restored');
  expect(restore).toHaveBeenCalledTimes(2);

  const failing = createRestoreRunner();
  await expect(failing({ isCurrent, restore: fail, refresh: restore })).resolves.toBe('unconfirmed');
  await expect(failing({ isCurrent, restore, refresh: restore })).resolves.toBe('unconfirmed');
  await expect(createRestoreRunner()({ isCurrent: () => false, restore, refresh: restore })).resolves.toBe(
    'session-changed',
  );
  expect(restore).toHaveBeenCalledTimes(2);
});

test('lets the user try a restore again after the disk was full', async () => {
  const restore = jest.fn(async () => {});
  const run = createRestoreRunner();
  restore.mockRejectedValueOnce(Object.assign(new Error('full'), { code: 'ENOSPC' }));
  await expect(run({ isCurrent, restore, refresh: restore })).resolves.toBe('disk-full');
  await expect(run({ isCurrent, restore, refresh: restore })).resolves.toBe('restored');
});

test('reloads the other lists if one list fails to load', async () => {
  const last = jest.fn(async () => {});
  const throwing = () => {
    throw new Error('first');
  };
  await expect(refreshRestoredProviders([throwing, fail, last])).rejects.toThrow('first');
  expect(last).toHaveBeenCalledWith({ throwOnError: true });
});

test.each([
  [new Error('fileTooLarge'), 'fileTooLarge'],
  [new Error('Sai mật khẩu hoặc bản sao đã hỏng.'), 'passwordOrCorrupt'],
  [new Error('constructor'), 'validationFailed'],
  [null, 'validationFailed'],
])('shows a clear message if a restore fails: %s', (error, key) =>
  expect(backupValidationMessage(error)).toBe(key),
);
