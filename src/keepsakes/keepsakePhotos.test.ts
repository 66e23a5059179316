import { MAX_PHOTO_BYTES } from '@/src/photos/photoPayload';
import { copyFile, getFreeSpace, writeBytes } from '@/src/platform/files';
import {
  cleanupKeepsakePhotos,
  getPhotoCopyFolder,
  getPickedPhotoFolder,
  keepsakePhotoMime,
  keepsakePhotoSource,
  readKeepsakePhoto,
  withKeepsakePhotoLease,
  writeKeepsakePhoto,
} from './keepsakePhotos';

jest.mock('@/src/platform/files', () => {
  const files = jest.requireActual('@/src/platform/files');
  return { ...files, getFreeSpace: jest.fn(files.getFreeSpace) };
});

const createBytes = (text: string, length = text.length) => {
  const bytes = new Uint8Array(length);
  bytes.set(Array.from(text, (letter) => letter.charCodeAt(0)));
  return bytes;
};
const jpeg = createBytes('\xff\xd8\xff one');

test.each([
  ['a JPEG', jpeg, 'image/jpeg'],
  ['a PNG', createBytes('\x89PNG\r\n\x1a\n one'), 'image/png'],
  ['a WebP', createBytes('RIFF\x0a\0\0\0WEBPVP8'), 'image/webp'],
  ['the largest photo', createBytes('\xff\xd8\xff', MAX_PHOTO_BYTES), 'image/jpeg'],
])('accepts %s as a keepsake photo', (_, bytes, type) => {
  expect(keepsakePhotoMime(bytes)).toBe(type);
});

test.each([
  ['a GIF', createBytes('GIF89a'), 'Định dạng ảnh không được hỗ trợ.'],
  ['an audio file', createBytes('RIFF\x0a\0\0\0WAVEfmt '), 'Định dạng ảnh không được hỗ trợ.'],
  ['an empty file', new Uint8Array(), 'Định dạng ảnh không được hỗ trợ.'],
  [
    'a photo of more than 10 MB',
    createBytes('\xff\xd8\xff', MAX_PHOTO_BYTES + 1),
    'Ảnh vượt giới hạn 10 MB.',
  ],
])('rejects %s as a keepsake photo', async (_, bytes, errorMessage) => {
  await expect(writeKeepsakePhoto('lan', bytes)).rejects.toThrow(errorMessage);
});

test('decrypts a photo only for its owner', async () => {
  const uri = await writeKeepsakePhoto('lan', jpeg);
  expect(uri.startsWith(getPickedPhotoFolder('lan'))).toBe(true);
  expect(await keepsakePhotoSource('lan', uri)).toBe(`data:image/jpeg;base64,${btoa('\xff\xd8\xff one')}`);
  await expect(readKeepsakePhoto('minh', uri)).rejects.toThrow('Ảnh không thuộc tài khoản hiện tại.');
  const copiedUri = `${getPickedPhotoFolder('minh')}photo.enc`;
  await copyFile(uri, copiedUri);
  await expect(readKeepsakePhoto('minh', copiedUri)).rejects.toThrow();

  const copy = await writeKeepsakePhoto('lan', jpeg, 'phone.jpg');
  expect(copy).toBe(`${getPhotoCopyFolder('lan')}phone.jpg.enc`);
  expect(await writeKeepsakePhoto('lan', createBytes('\xff\xd8\xff two'), 'phone.jpg')).toBe(copy);
  expect(atob((await readKeepsakePhoto('lan', copy)).base64)).toBe('\xff\xd8\xff one');
  await expect(writeKeepsakePhoto('lan', jpeg, '../phone')).rejects.toThrow('Ảnh không thuộc');
});

test('opens an unencrypted photo from an older app version', async () => {
  const uri = `${getPickedPhotoFolder('lan')}phone.jpg`;
  await writeBytes(uri, jpeg);
  expect(await readKeepsakePhoto('lan', uri)).toMatchObject({ mime: 'image/jpeg' });
});

test("doesn't save a photo if the device is almost full", async () => {
  const needed = 3 * jpeg.length + 1024 * 1024;
  jest
    .mocked(getFreeSpace)
    .mockResolvedValueOnce(needed)
    .mockResolvedValueOnce(needed - 1);
  await writeKeepsakePhoto('lan', jpeg);
  await expect(writeKeepsakePhoto('lan', jpeg)).rejects.toMatchObject({ code: 'ENOSPC' });
});

test('deletes unused photos', async () => {
  const [named, orphan] = [await writeKeepsakePhoto('hoa', jpeg), await writeKeepsakePhoto('hoa', jpeg, 'a')];
  const tomorrow = Date.now() + 25 * 60 * 60 * 1000;
  const cleanup = () => cleanupKeepsakePhotos('hoa', async () => [named], tomorrow);
  expect(await withKeepsakePhotoLease('hoa', cleanup)).toBeNull();
  expect(await cleanupKeepsakePhotos('hoa', () => Promise.reject(new Error('damaged')), tomorrow)).toBe(0);
  expect(await cleanup()).toBe(1);
  await readKeepsakePhoto('hoa', named);
  await expect(readKeepsakePhoto('hoa', orphan)).rejects.toThrow();
});
