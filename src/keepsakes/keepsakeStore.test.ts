import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { crashAtEveryWrite } from '@/testing/crashAtEveryWrite';
import { aNewKeepsake } from '@/testing/records';
import type { Keepsake, KeepsakeInput } from './keepsake';

const photo = Uint8Array.from('\xff\xd8\xff a picture of a phone', (letter) => letter.charCodeAt(0));

const createItem = (fields: Partial<KeepsakeInput> = {}) =>
  aNewKeepsake({
    userId: 'lan',
    title: 'Điện thoại',
    amount: 9_000_000_000_000,
    date: '2026-03-02T05:00:00.000Z',
    note: 'lương đầu tiên',
    warrantyUntil: '2027-03-02',
    ...fields,
  });

async function startApp() {
  const files = await import('@/src/platform/files');
  const picked = `${files.cacheFolder}picked.jpg`;
  await files.writeBytes(picked, photo);
  const { testPhone } = await import('@/testing/testPhone');
  return {
    ...(await import('./keepsakeStore')),
    ...(await import('./keepsakePhotos')),
    files,
    picked,
    testPhone,
  };
}

async function startWithEmptyPhone() {
  jest.resetModules();
  (await import('@/testing/testPhone')).wipePhone();
  return startApp();
}

const getTitles = (items: Keepsake[]) => items.map(({ title }) => title).join(', ');
const getTimeInTwoDays = () => Date.now() + 2 * 86_400_000;

test('saves a keepsake completely or not at all', async () => {
  const states = ['', 'Vé', 'Vé cũ', 'Điện thoại, Vé cũ', 'Điện thoại', 'Nhẫn'];
  await crashAtEveryWrite({
    start: startApp,
    run: async ({ picked, ...store }) => {
      const date = '2026-01-01T05:00:00.000Z';
      const ticket = await store.saveKeepsake(createItem({ title: 'Vé', date, pickedPhotoUri: picked }));
      await store.saveKeepsake({ ...ticket, title: 'Vé cũ', pickedPhotoUri: picked });
      await store.saveKeepsake(createItem({ pickedPhotoUri: picked }));
      await store.deleteKeepsake(ticket.id, 'lan');
      const photoUri = await store.writeKeepsakePhoto('lan', photo);
      await store.replaceKeepsakesForOwner('lan', [
        { ...createItem({ photoUri, title: 'Nhẫn' }), id: 'ring' },
      ]);
    },
    check: async ({ files, ...store }, { isFinished }) => {
      const items = await store.listKeepsakes('lan');
      expect(isFinished ? states.slice(-1) : states).toContain(getTitles(items));
      for (const { photoUri } of items) await store.readKeepsakePhoto('lan', photoUri!);
      await store.collectKeepsakePhotoOrphans('lan', getTimeInTwoDays());
      const remainingFiles = await files.listFolder(store.getPickedPhotoFolder('lan'));
      expect(remainingFiles.map(({ uri }) => uri).sort()).toEqual(
        items.map(({ photoUri }) => photoUri).sort(),
      );
    },
  });
}, 120_000);

test('encrypts all stored photos', async () => {
  const { saveKeepsake, picked, testPhone, files } = await startWithEmptyPhone();
  await saveKeepsake(createItem({ pickedPhotoUri: picked }));
  await files.deleteFile(picked);
  const fileContents = readdirSync(testPhone.folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => readFileSync(join(entry.parentPath, entry.name)));
  const [plain, base64] = [Buffer.from(photo), Buffer.from(photo).toString('base64').slice(4, -4)];
  expect(fileContents.length).toBeGreaterThan(1);
  for (const content of fileContents) expect(content.includes(plain) || content.includes(base64)).toBe(false);
});

test('never overwrites a keepsake of another user', async () => {
  const { picked, files, ...store } = await startWithEmptyPhone();
  const notifiedOwners: string[] = [];
  store.onKeepsakesChanged((owner) => notifiedOwners.push(owner));
  const phone = await store.saveKeepsake(createItem({ pickedPhotoUri: picked }));
  expect(phone).toEqual({
    ...createItem(),
    id: phone.id,
    photoUri: phone.photoUri,
    photoUploadRequired: true,
  });
  expect(await store.listKeepsakes('lan')).toStrictEqual([phone]);
  const edited = await store.saveKeepsake({ ...phone, version: 3, photoUploadRequired: false });
  expect(await store.listKeepsakes('lan')).toStrictEqual([edited]);

  const foreignEdit = createItem({ ...phone, userId: 'minh', pickedPhotoUri: picked });
  await expect(store.saveKeepsake(foreignEdit)).rejects.toThrow(
    'Không thể ghi đè món đồ của tài khoản khác.',
  );
  expect(await files.listFolder(store.getPickedPhotoFolder('minh'))).toEqual([]);
  await store.deleteKeepsake(phone.id, 'minh');
  expect(await store.listKeepsakes('lan')).toEqual([edited]);
  expect(notifiedOwners).toEqual(['lan', 'lan']);
});

test("doesn't lose a new edit when an older edit is uploaded", async () => {
  const { saveKeepsake, acknowledgeKeepsake, listKeepsakes } = await startWithEmptyPhone();
  const sent = await saveKeepsake(createItem());
  const edited = await saveKeepsake({ ...sent, title: 'Điện thoại mới' });
  expect(await acknowledgeKeepsake(sent)).toBe(false);
  expect(await listKeepsakes('lan')).toEqual([edited]);
  expect(await acknowledgeKeepsake(edited)).toBe(true);
  expect(await acknowledgeKeepsake(edited)).toBe(false);
});

test('replaces no keepsakes if one of the new keepsakes is invalid', async () => {
  const { saveKeepsake, replaceKeepsakesForOwner, listKeepsakes } = await startWithEmptyPhone();
  const [mine, theirs] = [
    await saveKeepsake(createItem()),
    await saveKeepsake(createItem({ userId: 'minh' })),
  ];
  const restored = { ...mine, id: 'restored' };
  for (const [items, errorMessage] of [
    [[restored, theirs], 'Bản sao chứa kỷ vật của tài khoản khác.'],
    [[restored, restored], 'UNIQUE'],
    [[restored, { ...mine, id: theirs.id }], 'UNIQUE'],
    [[restored, { ...mine, title: undefined } as never], 'NOT NULL'],
  ] as const) {
    await expect(replaceKeepsakesForOwner('lan', [...items])).rejects.toThrow(errorMessage);
    expect(await listKeepsakes('lan')).toEqual([mine]);
  }
});

test('reads the keepsakes of an older app version', async () => {
  const { listKeepsakes, getPickedPhotoFolder, readKeepsakePhoto, saveKeepsake, files } =
    await startWithEmptyPhone();
  const { openDatabase } = await import('@/src/platform/database');
  const database = await openDatabase('tandry-keepsakes.db');
  await database.execute(`CREATE TABLE keepsakes (
    id TEXT PRIMARY KEY NOT NULL, user_id TEXT NOT NULL, title TEXT NOT NULL, amount INTEGER NOT NULL,
    date TEXT NOT NULL, note TEXT NOT NULL, photo_uri TEXT, category TEXT NOT NULL, warranty_until TEXT,
    return_until TEXT)`);
  const plain = `${getPickedPhotoFolder('lan')}ring.jpg`;
  await files.writeBytes(plain, photo);
  const insert = 'INSERT INTO keepsakes VALUES (?, ?, ?, 5, ?, ?, ?, ?, NULL, NULL)';
  await database.run(insert, ['ring', 'lan', 'Nhẫn', '2020-01-01T00:00:00.000Z', '', plain, 'Kỷ niệm']);
  await database.run(insert, ['lost', 'lan', 'Vé', '2019-01-01T00:00:00.000Z', '', `${plain}x`, 'Khác']);

  const [ring, lost] = await listKeepsakes('lan');
  expect(ring).toMatchObject({ title: 'Nhẫn', photoUri: expect.stringMatching(/\.enc$/) });
  expect(ring).not.toHaveProperty('photoUploadRequired');
  expect(await readKeepsakePhoto('lan', ring!.photoUri!)).toMatchObject({ mime: 'image/jpeg' });
  expect(lost!.photoUri).toBe(`${plain}x`);
  expect(await listKeepsakes('lan')).toEqual([ring, lost]);
  expect(await saveKeepsake(ring!)).toMatchObject({ photoUploadRequired: true });
});

test("deletes all keepsakes when the user's data is erased", async () => {
  const { picked, files, ...store } = await startWithEmptyPhone();
  const { retireOfflineCacheOwner } = await import('@/src/vault/ownerAccess');
  for (const userId of ['lan', 'minh'])
    await store.saveKeepsake(createItem({ userId, pickedPhotoUri: picked }));
  await store.writeKeepsakePhoto('lan', photo, 'copy.jpg');
  await expect(store.purgeRetiredKeepsakeOwner('lan')).rejects.toThrow(
    'Keepsake owner must be retired before erasure',
  );
  await expect(store.purgeRetiredKeepsakeOwner('../minh')).rejects.toThrow('Invalid keepsake owner');
  await retireOfflineCacheOwner('lan');
  await store.purgeRetiredKeepsakeOwner('lan');
  for (const folder of store.getKeepsakePhotoFolders('lan'))
    expect(await files.listFolder(folder)).toEqual([]);
  const database = await (await import('./keepsakeDatabase')).keepsakeDatabase();
  expect(await database.all('SELECT user_id AS owner FROM keepsakes')).toEqual([{ owner: 'minh' }]);
  await expect(store.listKeepsakes('lan')).rejects.toThrow('Owner cache is retired');
});
