import { getFileInfo, readBytes } from '@/src/platform/files';
import { fakeShareSheet } from '@/testing/platform/sharing';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { shareableReceiptUri, shareReceiptPhoto } from './shareReceiptPhoto';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterAll(() => server.stop());

test('shares a receipt photo as a file', async () => {
  const file = await shareableReceiptUri('data:image/png;base64,AQID', 'tandry-Hóa đơn');
  expect(file).toMatch(/\/tandry-H-a-n\.jpg$/);
  expect(await readBytes(file)).toEqual(new Uint8Array([1, 2, 3]));

  await shareReceiptPhoto('file:///receipts!a.jpg', 'Phở', 'Lưu ảnh hoá đơn');
  const shared = { uri: 'file:///receipts!a.jpg', title: 'Lưu ảnh hoá đơn', mimeType: 'image/jpeg' };
  expect(fakeShareSheet.files).toEqual([shared]);

  const expired = `${server.address}/storage/v1/object/sign/tandry-media/lan/receipts/a.jpg?token=old`;
  await expect(shareReceiptPhoto(expired, 'Hóa đơn', '')).rejects.toThrow('400');
  expect(await getFileInfo(file)).toBeNull();
  fakeShareSheet.isAvailable = false;
  await expect(shareReceiptPhoto('file:///a.jpg', 'Phở', '')).rejects.toThrow('Sharing unavailable');
});
