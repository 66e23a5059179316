import { cacheFolder, getFileInfo, readText, writeText } from '@/src/platform/files';
import { wipePhone } from '@/testing/testPhone';
import { deleteUnencryptedPhotos } from './deleteUnencryptedPhotos';
import { createPhotoLeaseGate } from './photoLeases';
import { selectPhotoOrphans } from './photoOrphans';
import { createPhotoPayload, MAX_PHOTO_BYTES, requirePhotoWriteSpace, validatePhoto } from './photoPayload';
import { createPhotoVault } from './photoVault';

const createPhoto = (bytes: number) => createPhotoPayload('image/jpeg', new Uint8Array(bytes));

test('rejects invalid photos and photos over 10 MB', () => {
  const largest = createPhoto(MAX_PHOTO_BYTES);
  expect(validatePhoto(largest)).toBe(largest);
  for (const invalid of [
    null,
    createPhoto(0),
    createPhoto(MAX_PHOTO_BYTES + 1),
    { ...largest, base64: 'A'.repeat(13_981_020) },
    { mime: 'image/jpg', base64: 'AAAA' },
    ...['AAA', 'AA\n=', 'AA=A', 'A===', 'AA-_'].map((base64) => ({ mime: 'image/png', base64 })),
  ]) {
    expect(() => validatePhoto(invalid)).toThrow('Ảnh không hợp lệ hoặc vượt giới hạn 10 MB.');
  }
});

test("doesn't save a photo if the device is almost full", () => {
  const noSpaceError = expect.objectContaining({ code: 'ENOSPC' });
  expect(() => requirePhotoWriteSpace(1048576 + 300, 300)).not.toThrow();
  for (const [free, needed] of [
    [1048576 + 299, 300],
    [-1, 0],
    [2e6 + 0.5, 1],
    [Number.MAX_SAFE_INTEGER, -1],
  ] as const) {
    expect(() => requirePhotoWriteSpace(free, needed)).toThrow(noSpaceError);
  }
});

test("can't decrypt a photo of another user", async () => {
  wipePhone();
  const uri = `${cacheFolder}photo.enc`;
  const vault = createPhotoVault('keepsake-photo');
  await vault.write('lan', uri, createPhoto(5));
  expect(await vault.read('lan', uri)).toEqual(createPhoto(5));
  expect(await readText(uri)).toMatch(/^enc-v1:[^:]+:[^:]+$/);
  await expect(vault.read('minh', uri)).rejects.toThrow();
  await expect(createPhotoVault('capture-photo').read('lan', uri)).rejects.toThrow();
  await writeText(uri, JSON.stringify(createPhoto(5)));
  await expect(vault.read('lan', uri)).rejects.toThrow('Ảnh mã hóa bị hỏng.');
});

test('deletes old unencrypted photos', async () => {
  wipePhone();
  const [otherFile, pickedPhoto] = [`${cacheFolder}receipt.jpg`, `${cacheFolder}ImagePicker/receipt.jpg`];
  for (const uri of [otherFile, pickedPhoto]) await writeText(uri, 'a photo');
  await deleteUnencryptedPhotos(Date.now() - 1000);
  expect(await getFileInfo(pickedPhoto)).not.toBeNull();
  await deleteUnencryptedPhotos(Date.now() + 1000);
  expect([await getFileInfo(otherFile), await getFileInfo(pickedPhoto)]).toEqual([expect.anything(), null]);
});

test('deletes the temporary copy of a shared receipt after a day', async () => {
  wipePhone();
  const shared = `${cacheFolder}tandry-Pho-Thin.jpg`;
  await writeText(shared, 'a photo');
  const hour = 60 * 60 * 1000;
  await deleteUnencryptedPhotos(Date.now() + 23 * hour);
  expect(await getFileInfo(shared)).not.toBeNull();
  await deleteUnencryptedPhotos(Date.now() + 25 * hour);
  expect(await getFileInfo(shared)).toBeNull();
});

test("doesn't delete photos while they are in use", async () => {
  const gate = createPhotoLeaseGate();
  const events: string[] = [];
  let finish = () => {};
  const longTask = (name: string) => async () => {
    events.push(name);
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    events.push(`${name} over`);
  };

  const use = gate.use('lan', longTask('use'));
  expect(await gate.clean('lan', async () => events.push('too early'))).toBeNull();
  expect(await gate.clean('minh', async () => 'another owner')).toBe('another owner');
  finish();
  await use;

  const cleanup = gate.clean('lan', longTask('cleanup'));
  const failing = gate.use('lan', async () => {
    events.push('waited');
    throw new Error('lost');
  });
  await Promise.resolve();
  finish();
  await cleanup;
  await expect(failing).rejects.toThrow('lost');
  expect(events).toEqual(['use', 'use over', 'cleanup', 'cleanup over', 'waited']);
  expect(await gate.clean('lan', async () => 'free again')).toBe('free again');
});

test('finds old photos that are no longer used', () => {
  const now = 1_800_000_000_000;
  const old = now - 86_400_000;
  const folder = 'file:///documents/capture-drafts/lan/';
  const file = (name: string, size = 1, modifiedAt = old) => ({ uri: folder + name, size, modifiedAt });
  const select = (
    files: ReturnType<typeof file>[],
    referenced: Set<string> | null = new Set([`${folder}in-use.enc`]),
  ) =>
    selectPhotoOrphans(files, ['file:///cache/', folder], referenced, now).map(({ uri }) =>
      uri.slice(folder.length),
    );

  expect(
    select([
      file('a.enc'),
      file('in-use.enc'),
      file('young.enc', 1, old + 1),
      file('ageless.enc', 1, 0),
      file('below/b.enc'),
      file('two..dots'),
      file('a blank.jpg'),
      file('dot.'),
      { ...file(''), uri: 'file:///elsewhere/c.enc' },
      file('empty.tmp', 0),
    ]),
  ).toEqual(['a.enc', 'empty.tmp']);
  expect(select([file('a.enc')], null)).toEqual([]);
  expect(select([file('a', 15_000_000), file('b', 10_000_000), file('c', 4_000_000)])).toEqual(['a', 'c']);
  expect(select(Array.from({ length: 25 }, (_, index) => file(`${index}`)))).toHaveLength(20);
});
