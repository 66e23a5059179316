import { MAX_PHOTO_BYTES } from '@/src/photos/photoPayload';
import { copyFile, getFreeSpace, writeBytes } from '@/src/platform/files';
import {
  cleanupKeepsakePhotos,
  copiedPhotosOf,
  keepsakePhotoMime,
  keepsakePhotoSource,
  pickedPhotosOf,
  readKeepsakePhoto,
  withKeepsakePhotoLease,
  writeKeepsakePhoto,
} from './keepsakePhotos';

jest.mock('@/src/platform/files', () => {
  const files = jest.requireActual('@/src/platform/files');
  return { ...files, getFreeSpace: jest.fn(files.getFreeSpace) };
});

const bytesOf = (text: string, length = text.length) => {
  const bytes = new Uint8Array(length);
  bytes.set(Array.from(text, (letter) => letter.charCodeAt(0)));
  return bytes;
};
const jpeg = bytesOf('\xff\xd8\xff one');

test.each([
  ['a JPEG', jpeg, 'image/jpeg'],
  ['a PNG', bytesOf('\x89PNG\r\n\x1a\n one'), 'image/png'],
  ['a WebP', bytesOf('RIFF\x0a\0\0\0WEBPVP8'), 'image/webp'],
  ['the largest photo', bytesOf('\xff\xd8\xff', MAX_PHOTO_BYTES), 'image/jpeg'],
])('%s is a photo', (_, bytes, type) => {
  expect(keepsakePhotoMime(bytes)).toBe(type);
});

test.each([
  ['a GIF', bytesOf('GIF89a'), 'Định dạng ảnh không được hỗ trợ.'],
  ['a sound', bytesOf('RIFF\x0a\0\0\0WAVEfmt '), 'Định dạng ảnh không được hỗ trợ.'],
  ['nothing', new Uint8Array(), 'Định dạng ảnh không được hỗ trợ.'],
  ['more than 10 MB', bytesOf('\xff\xd8\xff', MAX_PHOTO_BYTES + 1), 'Ảnh vượt giới hạn 10 MB.'],
])('%s is refused', async (_, bytes, refusal) => {
  await expect(writeKeepsakePhoto('lan', bytes)).rejects.toThrow(refusal);
});

test('a photo opens for its owner alone, and the first copy of one on the server stays', async () => {
  const uri = await writeKeepsakePhoto('lan', jpeg);
  expect(uri.startsWith(pickedPhotosOf('lan'))).toBe(true);
  expect(await keepsakePhotoSource('lan', uri)).toBe(`data:image/jpeg;base64,${btoa('\xff\xd8\xff one')}`);
  await expect(readKeepsakePhoto('minh', uri)).rejects.toThrow('Ảnh không thuộc tài khoản hiện tại.');
  const stolen = `${pickedPhotosOf('minh')}photo.enc`;
  await copyFile(uri, stolen);
  await expect(readKeepsakePhoto('minh', stolen)).rejects.toThrow();

  const copy = await writeKeepsakePhoto('lan', jpeg, 'phone.jpg');
  expect(copy).toBe(`${copiedPhotosOf('lan')}phone.jpg.enc`);
  expect(await writeKeepsakePhoto('lan', bytesOf('\xff\xd8\xff two'), 'phone.jpg')).toBe(copy);
  expect(atob((await readKeepsakePhoto('lan', copy)).base64)).toBe('\xff\xd8\xff one');
  await expect(writeKeepsakePhoto('lan', jpeg, '../phone')).rejects.toThrow('Ảnh không thuộc');
});

test('a plain photo of an older version is read as it is', async () => {
  const uri = `${pickedPhotosOf('lan')}phone.jpg`;
  await writeBytes(uri, jpeg);
  expect(await readKeepsakePhoto('lan', uri)).toMatchObject({ mime: 'image/jpeg' });
});

test('a phone that is nearly full keeps its last megabyte', async () => {
  const needed = 3 * jpeg.length + 1024 * 1024;
  jest
    .mocked(getFreeSpace)
    .mockResolvedValueOnce(needed)
    .mockResolvedValueOnce(needed - 1);
  await writeKeepsakePhoto('lan', jpeg);
  await expect(writeKeepsakePhoto('lan', jpeg)).rejects.toMatchObject({ code: 'ENOSPC' });
});

test('a cleanup takes what nothing names, and steps back while photos are in use', async () => {
  const [named, orphan] = [await writeKeepsakePhoto('hoa', jpeg), await writeKeepsakePhoto('hoa', jpeg, 'a')];
  const tomorrow = Date.now() + 25 * 60 * 60 * 1000;
  const cleanup = () => cleanupKeepsakePhotos('hoa', async () => [named], tomorrow);
  expect(await withKeepsakePhotoLease('hoa', cleanup)).toBeNull();
  expect(await cleanupKeepsakePhotos('hoa', () => Promise.reject(new Error('damaged')), tomorrow)).toBe(0);
  expect(await cleanup()).toBe(1);
  await readKeepsakePhoto('hoa', named);
  await expect(readKeepsakePhoto('hoa', orphan)).rejects.toThrow();
});
