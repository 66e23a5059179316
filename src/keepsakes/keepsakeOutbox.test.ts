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
  ['a photo of an older version goes up', {}, 'file:///photo.enc'],
  ['one that is there already stays', { photoUploadRequired: false }, null],
  ['an item without a photo has none to send', { photoUri: null }, null],
])('%s', (_, fields, uploadUri) => {
  expect(planKeepsakePhotoReplay({ ...phone, ...fields })).toEqual({ uploadUri, mediaPath: null });
});

test('a photo that must go up and is gone is told', () => {
  const item = { ...phone, photoUri: null, photoUploadRequired: true };
  expect(() => planKeepsakePhotoReplay(item)).toThrow('Missing pending photo.');
});

test('what waits stands in place of what the server holds', () => {
  const item = (id: string, title: string) => ({ ...phone, id, title });
  const merged = mergeKeepsakeOutbox([item('a', 'A1'), item('b', 'B1')], [item('b', 'B2'), item('c', 'C2')]);
  expect(merged.map(({ title }) => title)).toEqual(['A1', 'B2', 'C2']);
});

test('a change is the one that was sent only when every field is the same', () => {
  expect(sameKeepsakeOutbox(phone, { ...phone })).toBe(true);
  expect(sameKeepsakeOutbox(phone, { ...phone, photoUploadRequired: false })).toBe(false);
  expect(sameKeepsakeOutbox({ ...phone, mediaPath: undefined } as never, phone)).toBe(false);
  expect(sameKeepsakeOutbox(phone, null)).toBe(false);
});

test.each<[string, Partial<Keepsake>, boolean]>([
  ['a newer version', {}, true],
  ['another spelling of the moment', { date: '2026-03-02T12:00:00+07:00' }, true],
  ['the same version', { version: undefined }, false],
  ['another title', { title: 'Máy tính' }, false],
  ['another photo', { mediaPath: 'lan/keepsakes/old.jpg' }, false],
  ['somebody else', { userId: 'minh' }, false],
])('%s on the server: the change has arrived is %s', (_, fields, arrived) => {
  const path = 'lan/keepsakes/phone.jpg';
  const remote = { ...phone, version: 1, mediaPath: path, ...fields };
  expect(isKeepsakeReplayConfirmed(phone, remote, path)).toBe(arrived);
});

test('a photo has one place on the server and one name on the device', async () => {
  const abc = new TextEncoder().encode('abc');
  const digest = 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad';
  expect(await keepsakePhotoPath('lan', 'phone', abc, 'png')).toBe(`lan/keepsakes/phone-${digest}.png`);
  await expect(keepsakePhotoPath('lan', '../phone', abc, 'png')).rejects.toThrow('Invalid photo owner');

  expect(await keepsakeCacheFileName('phone', 'abc')).toBe(`phone-${digest}.jpg`);
  expect(await keepsakeCacheFileName('phone', 'lan/a.JPEG')).toMatch(/^phone-[0-9a-f]{64}\.jpeg$/);
  await expect(keepsakeCacheFileName('a.b', 'abc')).rejects.toThrow('Invalid keepsake cache ID.');
});

test('a replaced photo goes only when nothing can point to it any more', () => {
  const [old, now] = ['lan/keepsakes/old.jpg', 'lan/keepsakes/new.jpg'];
  const cleanup = { itemId: 'phone', obsoletePath: old, replacementPath: now };
  const remote = [{ ...phone, mediaPath: now }];
  const allows = (change = {}, held = remote, local: Keepsake[] = []) =>
    canCleanupKeepsakePhoto('lan', { ...cleanup, ...change }, held, local);
  expect(allows()).toBe(true);
  expect(allows({}, [{ ...phone, mediaPath: old }])).toBe(false);
  expect(allows({}, [...remote, { ...phone, id: 'case', mediaPath: old }])).toBe(false);
  expect(allows({}, remote, [{ ...phone, mediaPath: old }])).toBe(false);
  for (const path of [now, 'minh/keepsakes/old.jpg', 'lan/keepsakes/../old.jpg', 'lan/keepsakes/a/old.jpg']) {
    expect(allows({ obsoletePath: path })).toBe(false);
  }
});
