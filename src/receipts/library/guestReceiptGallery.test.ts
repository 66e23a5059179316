import { fakeImages } from '@/testing/platform/images';
import { loadGuestReceiptGallery } from './guestReceiptGallery';
import * as store from './guestReceipts';
import type { ReceiptGalleryRow } from './receiptGallery';

const receiptOf = (transactionId: string, fields: Partial<store.GuestReceipt> = {}): store.GuestReceipt => ({
  transactionId,
  imageBase64: btoa(transactionId),
  contentType: 'image/jpeg',
  merchant: 'Phở Thìn',
  amount: 90_000,
  purchasedAt: '2026-03-02T05:00:00.000Z',
  rawText: null,
  lineItems: [],
  ...fields,
});

async function saveReceipts(...receipts: store.GuestReceipt[]) {
  for (const receipt of receipts) await store.saveGuestReceipt(receipt);
}

const times = new Map(['pho', 'bun', 'ca-phe'].map((id) => [id, '2026-03-09T05:00:00.000Z']));

async function loadGallery(month = '2026-03') {
  const previewSpy = jest.spyOn(store, 'createGuestReceiptPreview');
  const updates: ReceiptGalleryRow[][] = [];
  await loadGuestReceiptGallery(month, times, new AbortController().signal, (rows) => updates.push(rows));
  const opened = previewSpy.mock.calls.map(([id]) => id);
  previewSpy.mockRestore();
  return { updates, rows: updates.at(-1)!, opened };
}

test('decrypts an unchanged receipt photo only once', async () => {
  fakeImages.set(store.getGuestReceiptPhotoUri(receiptOf('pho')), { width: 4000, height: 3000 });
  const noDay = { merchant: '', purchasedAt: null as unknown as string };
  await saveReceipts(
    receiptOf('ca-phe', { purchasedAt: '2026-02-27T05:00:00.000Z' }),
    receiptOf('pho'),
    receiptOf('bun', noDay),
    receiptOf('deleted'),
  );
  const { updates, rows, opened } = await loadGallery();
  const day = '2026-03-09';
  expect(updates[0]).toEqual(
    ['ca-phe', 'pho', 'bun'].map((id) => expect.objectContaining({ id, day, title: 'Hóa đơn' })),
  );
  expect(rows).toEqual([
    expect.objectContaining({
      id: 'pho',
      transactionId: 'pho',
      day: '2026-03-02',
      title: 'Phở Thìn',
      thumbnailUri: expect.stringMatching(/^data:image\/jpeg;base64,/),
    }),
    expect.objectContaining({ id: 'bun', day, title: 'Hóa đơn', thumbnailUri: undefined }),
  ]);
  expect(opened).toHaveLength(3);

  expect(await loadGallery()).toEqual({ updates: [rows], rows, opened: [] });
  expect((await loadGallery('2026-02')).rows).toMatchObject([{ id: 'ca-phe', day: '2026-02-27' }]);
  await store.saveGuestReceipt(receiptOf('pho', { merchant: 'Phở Lý Quốc Sư' }));
  expect(await loadGallery()).toMatchObject({ opened: ['pho'], rows: [{ title: 'Phở Lý Quốc Sư' }, {}] });
});

test('shows the other receipts if one receipt is damaged', async () => {
  await saveReceipts(receiptOf('pho'), receiptOf('bun'));
  const { openDatabase } = await import('@/src/platform/database');
  const database = await openDatabase('tandry-guest-receipts.db');
  await database.run(`UPDATE receipts SET encrypted_payload = 'enc-v1:a:b' WHERE transaction_id = 'pho'`);
  expect((await loadGallery()).rows).toMatchObject([{ id: 'bun' }]);
});
