import { crashAtEveryWrite } from '@/testing/crashAtEveryWrite';
import type { GuestReceipt } from './guestReceipts';

const receiptOf = (transactionId: string, fields: Partial<GuestReceipt> = {}): GuestReceipt => ({
  transactionId,
  imageBase64: '/9j/4AAQ',
  contentType: 'image/jpeg',
  merchant: 'Phở Thìn',
  amount: 90_000,
  purchasedAt: '2026-03-02T05:00:00.000Z',
  rawText: null,
  lineItems: [],
  ...fields,
});

const start = () => import('./guestReceipts');

const readAll = async ({ listGuestReceiptIds, getGuestReceipt }: Awaited<ReturnType<typeof start>>) =>
  Promise.all((await listGuestReceiptIds()).sort().map(getGuestReceipt));

async function freshStart() {
  jest.resetModules();
  (await import('@/testing/testPhone')).wipePhone();
  const { openDatabase } = await import('@/src/platform/database');
  return { ...(await start()), database: await openDatabase('tandry-guest-receipts.db') };
}

test('saves a receipt completely or not at all', async () => {
  const states = [
    '',
    'pho: Phở Thìn',
    'pho: Phở Lý Quốc Sư',
    'bun: Phở Thìn, pho: Phở Lý Quốc Sư',
    'bun: Phở Thìn',
  ];
  await crashAtEveryWrite({
    start,
    run: async (store) => {
      await store.saveGuestReceipt(receiptOf('pho'));
      await store.saveGuestReceipt(receiptOf('pho', { merchant: 'Phở Lý Quốc Sư' }));
      await store.saveGuestReceipt(receiptOf('bun'));
      await store.deleteGuestReceipt('pho');
    },
    check: async (store, { isFinished }) => {
      const state = (await readAll(store)).map((stored) => `${stored!.transactionId}: ${stored!.merchant}`);
      expect(isFinished ? states.slice(-1) : states).toContain(state.join(', '));
    },
  });
});

test('rejects a receipt with invalid values', async () => {
  const { makeGuestReceipt, saveGuestReceipt, getGuestReceipt } = await freshStart();
  const longest = 'A'.repeat(14_000_000);
  const fullest = receiptOf('t', { imageBase64: longest, merchant: '' });
  expect(makeGuestReceipt(fullest)).toBe(fullest);
  for (const wrong of [
    { transactionId: '' },
    { amount: 0 },
    { amount: 1.5 },
    { amount: 2 ** 53 },
    { imageBase64: '' },
    { imageBase64: `${longest}A` },
    { contentType: 'image/gif' as 'image/png' },
    { lineItems: undefined },
  ]) {
    const receipt = { ...receiptOf('t'), ...wrong } as GuestReceipt;
    await expect(saveGuestReceipt(receipt)).rejects.toThrow('Ảnh hoặc dữ liệu hóa đơn không hợp lệ.');
  }
  expect(await getGuestReceipt('t')).toBeNull();
});

test('reads the other receipts if one receipt is damaged', async () => {
  const { database, ...store } = await freshStart();
  const [pho, bun] = [receiptOf('pho'), receiptOf('bun', { rawText: 'BÚN CHẢ', merchant: '' })];
  for (const receipt of [pho, bun]) await store.saveGuestReceipt(receipt);
  expect(await readAll(store)).toEqual([bun, pho]);

  await database.run(
    `UPDATE receipts SET encrypted_payload = (SELECT encrypted_payload FROM receipts WHERE transaction_id = 'bun')
     WHERE transaction_id = 'pho'`,
  );
  await expect(store.getGuestReceipt('pho')).rejects.toThrow();
  expect(await store.getGuestReceipt('bun')).toEqual(bun);
});
