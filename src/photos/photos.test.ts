import { cacheFolder, getFileInfo, readText, writeText } from '@/src/platform/files';
import { wipePhone } from '@/testing/testPhone';
import { deleteUnencryptedPhotos } from './deleteUnencryptedPhotos';
import { createPhotoLeaseGate } from './photoLeases';
import { selectPhotoOrphans } from './photoOrphans';
import { MAX_PHOTO_BYTES, photoPayload, requirePhotoWriteSpace, validatePhoto } from './photoPayload';
import { createPhotoVault } from './photoVault';

const photoOf = (bytes: number) => photoPayload('image/jpeg', new Uint8Array(bytes));

test('a photo has a known type, plain base64 and at most 10 MB', () => {
  const largest = photoOf(MAX_PHOTO_BYTES);
  expect(validatePhoto(largest)).toBe(largest);
  for (const wrong of [
    null,
    photoOf(0),
    photoOf(MAX_PHOTO_BYTES + 1),
    { ...largest, base64: 'A'.repeat(13_981_020) },
    { mime: 'image/jpg', base64: 'AAAA' },
    ...['AAA', 'AA\n=', 'AA=A', 'A===', 'AA-_'].map((base64) => ({ mime: 'image/png', base64 })),
  ]) {
    expect(() => validatePhoto(wrong)).toThrow('Ảnh không hợp lệ hoặc vượt giới hạn 10 MB.');
  }
});

test('a write leaves the phone a megabyte', () => {
  const refusal = expect.objectContaining({ code: 'ENOSPC' });
  expect(() => requirePhotoWriteSpace(1048576 + 300, 300)).not.toThrow();
  for (const [free, needed] of [
    [1048576 + 299, 300],
    [-1, 0],
    [2e6 + 0.5, 1],
    [Number.MAX_SAFE_INTEGER, -1],
  ] as const) {
    expect(() => requirePhotoWriteSpace(free, needed)).toThrow(refusal);
  }
});

test('a sealed photo opens for its owner and store alone', async () => {
  wipePhone();
  const uri = `${cacheFolder}photo.enc`;
  const vault = createPhotoVault('keepsake-photo');
  await vault.write('lan', uri, photoOf(5));
  expect(await vault.read('lan', uri)).toEqual(photoOf(5));
  expect(await readText(uri)).toMatch(/^enc-v1:[^:]+:[^:]+$/);
  await expect(vault.read('minh', uri)).rejects.toThrow();
  await expect(createPhotoVault('capture-photo').read('lan', uri)).rejects.toThrow();
  await writeText(uri, JSON.stringify(photoOf(5)));
  await expect(vault.read('lan', uri)).rejects.toThrow('Ảnh mã hóa bị hỏng.');
});

test('a start leaves no photo that everybody could read, but for those taken since', async () => {
  wipePhone();
  const [kept, left] = [`${cacheFolder}receipt.jpg`, `${cacheFolder}ImagePicker/receipt.jpg`];
  for (const uri of [kept, left]) await writeText(uri, 'a photo');
  await deleteUnencryptedPhotos(Date.now() - 1000);
  expect(await getFileInfo(left)).not.toBeNull();
  await deleteUnencryptedPhotos(Date.now() + 1000);
  expect([await getFileInfo(kept), await getFileInfo(left)]).toEqual([expect.anything(), null]);
});

test('a receipt that was shared stays readable for a day', async () => {
  wipePhone();
  const shared = `${cacheFolder}tandry-Pho-Thin.jpg`;
  await writeText(shared, 'a photo');
  const hour = 60 * 60 * 1000;
  await deleteUnencryptedPhotos(Date.now() + 23 * hour);
  expect(await getFileInfo(shared)).not.toBeNull();
  await deleteUnencryptedPhotos(Date.now() + 25 * hour);
  expect(await getFileInfo(shared)).toBeNull();
});

test('a cleanup never meets a use of the same owner', async () => {
  const gate = createPhotoLeaseGate();
  const events: string[] = [];
  let finish = () => {};
  const long = (name: string) => async () => {
    events.push(name);
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    events.push(`${name} over`);
  };

  const use = gate.use('lan', long('use'));
  expect(await gate.clean('lan', async () => events.push('too early'))).toBeNull();
  expect(await gate.clean('minh', async () => 'another owner')).toBe('another owner');
  finish();
  await use;

  const cleanup = gate.clean('lan', long('cleanup'));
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

test('only old files that nobody names are orphans, and not too many at once', () => {
  const now = 1_800_000_000_000;
  const old = now - 86_400_000;
  const folder = 'file:///documents/capture-drafts/lan/';
  const file = (name: string, size = 1, modifiedAt = old) => ({ uri: folder + name, size, modifiedAt });
  const select = (
    files: ReturnType<typeof file>[],
    named: Set<string> | null = new Set([`${folder}in-use.enc`]),
  ) =>
    selectPhotoOrphans(files, ['file:///cache/', folder], named, now).map(({ uri }) =>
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
  expect(select(Array.from({ length: 25 }, (_, at) => file(`${at}`)))).toHaveLength(20);
});
