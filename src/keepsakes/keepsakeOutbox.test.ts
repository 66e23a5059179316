import { aKeepsake } from '@/testing/records';
import type { Keepsake } from './keepsake';
import {
  canCleanupKeepsakePhoto,
  isKeepsakeReplayConfirmed,
  keepsakeCacheFileName,
  keepsakePhotoPath,
  mergeKeepsakeOutbox,
  planKeepsakePhotoReplay,
  sameKeepsakeOutbox,
} from './keepsakeOutbox';

const phone = aKeepsake({
  id: 'phone',
  userId: 'lan',
  title: 'Điện thoại',
  date: '2026-03-02T05:00:00.000Z',
  photoUri: 'file:///photo.enc',
  warrantyUntil: '2027-03-02',
});

test.each([
  ['a keepsake from an older version of the app', {}, 'file:///photo.enc'],
  ['a keepsake whose photo is already on the server', { photoUploadRequired: false }, null],
  ['a keepsake without a photo', { photoUri: null }, null],
])('uploads only photos that are not on the server yet: %s', (_, fields, uploadUri) => {
  expect(planKeepsakePhotoReplay({ ...phone, ...fields })).toEqual({ uploadUri, mediaPath: null });
});

test('throws an error if the photo to upload is missing', () => {
  const item = { ...phone, photoUri: null, photoUploadRequired: true };
  expect(() => planKeepsakePhotoReplay(item)).toThrow('Missing pending photo.');
});

test("shows the user's latest change before it is uploaded", () => {
  const item = (id: string, title: string) => ({ ...phone, id, title });
  const merged = mergeKeepsakeOutbox([item('a', 'A1'), item('b', 'B1')], [item('b', 'B2'), item('c', 'C2')]);
  expect(merged.map(({ title }) => title)).toEqual(['A1', 'B2', 'C2']);
});

test('detects whether two changes are identical', () => {
  expect(sameKeepsakeOutbox(phone, { ...phone })).toBe(true);
  expect(sameKeepsakeOutbox(phone, { ...phone, photoUploadRequired: false })).toBe(false);
  expect(sameKeepsakeOutbox({ ...phone, mediaPath: undefined } as never, phone)).toBe(false);
  expect(sameKeepsakeOutbox(phone, null)).toBe(false);
});

test.each<[string, Partial<Keepsake>, boolean]>([
  ['a newer version', {}, true],
  ['the same date in another format', { date: '2026-03-02T12:00:00+07:00' }, true],
  ['the same version', { version: undefined }, false],
  ['another title', { title: 'Máy tính' }, false],
  ['another photo', { mediaPath: 'lan/keepsakes/old.jpg' }, false],
  ['another user', { userId: 'minh' }, false],
])('checks whether the server has saved a keepsake: %s', (_, fields, isConfirmed) => {
  const path = 'lan/keepsakes/phone.jpg';
  const remote = { ...phone, version: 1, mediaPath: path, ...fields };
  expect(isKeepsakeReplayConfirmed(phone, remote, path)).toBe(isConfirmed);
});

test('always uses the same file name for the same photo', async () => {
  const abc = new TextEncoder().encode('abc');
  const digest = 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad';
  expect(await keepsakePhotoPath('lan', 'phone', abc, 'png')).toBe(`lan/keepsakes/phone-${digest}.png`);
  await expect(keepsakePhotoPath('lan', '../phone', abc, 'png')).rejects.toThrow('Invalid photo owner');

  expect(await keepsakeCacheFileName('phone', 'abc')).toBe(`phone-${digest}.jpg`);
  expect(await keepsakeCacheFileName('phone', 'lan/a.JPEG')).toMatch(/^phone-[0-9a-f]{64}\.jpeg$/);
  await expect(keepsakeCacheFileName('a.b', 'abc')).rejects.toThrow('Invalid keepsake cache ID.');
});

test('deletes an old photo only if no keepsake uses it', () => {
  const [oldPath, newPath] = ['lan/keepsakes/old.jpg', 'lan/keepsakes/new.jpg'];
  const cleanup = { itemId: 'phone', obsoletePath: oldPath, replacementPath: newPath };
  const remote = [{ ...phone, mediaPath: newPath }];
  const canCleanUp = (change = {}, remoteItems = remote, local: Keepsake[] = []) =>
    canCleanupKeepsakePhoto('lan', { ...cleanup, ...change }, remoteItems, local);
  expect(canCleanUp()).toBe(true);
  expect(canCleanUp({}, [{ ...phone, mediaPath: oldPath }])).toBe(false);
  expect(canCleanUp({}, [...remote, { ...phone, id: 'case', mediaPath: oldPath }])).toBe(false);
  expect(canCleanUp({}, remote, [{ ...phone, mediaPath: oldPath }])).toBe(false);
  for (const path of [
    newPath,
    'minh/keepsakes/old.jpg',
    'lan/keepsakes/../old.jpg',
    'lan/keepsakes/a/old.jpg',
  ]) {
    expect(canCleanUp({ obsoletePath: path })).toBe(false);
  }
});
