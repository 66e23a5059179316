import { crashAtEveryWrite } from '@/testing/crashAtEveryWrite';
import type { PendingReceiptDraft } from './pendingDraft';

const owner = 'lan';
const id = '0b9f2a64-51de-4d0e-9c1e-2f6f6a0d7c11';
const request = {
  title: 'Phở Thìn',
  amount: 90_000,
  kind: 'expense',
  accountId: 'cash',
  occurredAt: '2026-03-02T05:00:00.000Z',
} as const;

async function start() {
  const files = await import('@/src/platform/files');
  const { fakeImages } = await import('@/testing/platform/images');
  const photo = `${files.cacheFolder}photo.jpg`;
  await files.writeBytes(photo, new Uint8Array([0xff, 0xd8, 1, 2, 3]));
  fakeImages.set(photo, { width: 4000, height: 3000 });
  const reading = {
    id,
    userId: owner,
    imageUri: photo,
    merchant: 'Phở Thìn',
    amount: 90_000,
    purchasedAt: '2026-03-02T05:00:00.000Z',
    confidence: 0.9,
    provider: 'ml-kit',
    reviewRequired: false,
    rawText: 'PHỞ THÌN',
    lineItems: [{ name: 'Phở tái', quantity: 2, unitPrice: 45_000, total: 90_000, confidence: 0.9 }],
    storagePath: null,
    transactionId: null,
  };
  const photosOf = async (user: string) =>
    (await files.listFolder(`${files.documentsFolder}receipt-drafts/${user}/`)).map(({ uri }) => uri);
  return { ...(await import('./pendingDrafts')), files, reading, photosOf };
}

async function freshStart() {
  jest.resetModules();
  (await import('@/testing/testPhone')).wipePhone();
  return start();
}

test('keeps a receipt draft after a crash', async () => {
  await crashAtEveryWrite({
    start,
    run: async (app) => {
      const draft = await app.savePendingReceiptDraft(app.reading);
      const pinned = await app.pinPendingReceiptRequest(draft, request);
      const uploaded = await app.updatePendingReceiptProgress(pinned, { storagePath: 'lan/receipts/1.jpg' });
      await app.updatePendingReceiptProgress(uploaded, { transactionId: 'transaction' });
      await app.removePendingReceiptDraft(uploaded);
    },
    check: async (app, { isFinished }) => {
      const found = await app.getPendingReceiptDraft(id, owner);
      if (isFinished) expect([found, await app.photosOf(owner)]).toEqual([null, []]);
      // The draft must keep its photo until the transaction exists.
      if (found && !found.transactionId) expect(await app.photosOf(owner)).toEqual([found.imageUri]);
      if (found?.transactionId || found?.storagePath) expect(found.transactionRequest).toMatchObject(request);

      const savedAgain = await app.savePendingReceiptDraft({ ...app.reading, merchant: 'Khác' });
      const pinned = await app.pinPendingReceiptRequest(savedAgain, { ...request, title: 'Khác' });
      expect(pinned.transactionRequest?.title).toBe(found?.storagePath ? 'Phở Thìn' : 'Khác');
      expect(pinned.transactionId).toBe(found?.transactionId ?? null);
      await app.removePendingReceiptDraft(pinned);
      expect(await app.photosOf(owner)).toEqual([]);
    },
  });
}, 60_000);

test('updates a receipt draft before it is saved', async () => {
  const app = await freshStart();
  const first = await app.savePendingReceiptDraft(app.reading);
  expect(first).toMatchObject({
    ...app.reading,
    imageUri: `${app.files.documentsFolder}receipt-drafts/${owner}/${id}.jpg`,
    transactionRequest: null,
    transactionAttemptId: id,
  });
  const edited = await app.savePendingReceiptDraft({ ...app.reading, merchant: 'Phở 10', amount: 5 });
  expect(edited).toEqual({ ...first, merchant: 'Phở 10', amount: 5 });
  await expect(app.savePendingReceiptDraft({ ...app.reading, userId: 'minh' })).rejects.toThrow(
    'Pending receipt owner mismatch',
  );

  expect(await app.countStartedSaves(owner)).toBe(0);
  const pinned = await app.pinPendingReceiptRequest(edited, request);
  expect(await app.savePendingReceiptDraft(app.reading)).toEqual(pinned);
  expect(await app.countStartedSaves(owner)).toBe(1);
});

test('lets the user edit a transaction before it is sent', async () => {
  const app = await freshStart();
  const draft = await app.savePendingReceiptDraft(app.reading);
  await app.saveReceiptRequest(draft, { ...request, title: 'Trà' });
  expect(await app.getPendingReceiptDraft(id, owner)).toMatchObject({ transactionRequest: { title: 'Trà' } });
  expect(await app.countStartedSaves(owner)).toBe(0);
  const pinned = await app.pinPendingReceiptRequest(draft, request);
  await app.saveReceiptRequest(draft, { ...request, title: 'Trà đá' });
  expect(await app.countStartedSaves(owner)).toBe(1);

  await app.updatePendingReceiptProgress(pinned, { storagePath: 'lan/receipts/1.jpg' });
  const late = await app.pinPendingReceiptRequest(draft, request);
  expect(late.transactionRequest?.title).toBe('Trà đá');
});

test('lets the user edit a receipt draft from an older app version', async () => {
  const app = await freshStart();
  const draft = await app.savePendingReceiptDraft({ ...app.reading, storagePath: 'lan/receipts/1.jpg' });
  await app.saveReceiptRequest(draft, { ...request, amount: 1 });
  const pinned = await app.pinPendingReceiptRequest(draft, request);
  expect(pinned.transactionRequest?.amount).toBe(request.amount);
});

test('finds the newest readable receipt draft', async () => {
  const app = await freshStart();
  const older = await app.savePendingReceiptDraft(app.reading);
  const newer = await app.savePendingReceiptDraft({ ...app.reading, id: id.replace('0b', '1c') });
  expect((await app.getNewestUnsavedDraft(owner))?.id).toBe(newer.id);
  const { openPendingDraftDatabase } = await import('./pendingDraftRows');
  const database = await openPendingDraftDatabase();
  await database.run("UPDATE pending_receipt_drafts SET image_uri = 'elsewhere' WHERE id = ?", [newer.id]);
  expect((await app.getNewestUnsavedDraft(owner))?.id).toBe(older.id);
});

test("lets the user edit a transaction that couldn't be created", async () => {
  const app = await freshStart();
  const draft = await app.savePendingReceiptDraft(app.reading);
  const changed = 'Receipt attempt changed';
  await expect(app.resetPendingReceiptAttempt(draft)).rejects.toThrow(changed);

  const pinned = await app.pinPendingReceiptRequest(draft, request);
  const sent = await app.updatePendingReceiptProgress(pinned, { storagePath: 'lan/receipts/1.jpg' });
  const done = { ...sent, transactionId: 'transaction' };
  await expect(app.resetPendingReceiptAttempt(done)).rejects.toThrow(changed);
  const resetDraft = await app.resetPendingReceiptAttempt(sent);
  expect(resetDraft).toEqual({
    ...pinned,
    transactionAttemptId: expect.not.stringContaining(draft.transactionAttemptId),
  });
  await expect(app.resetPendingReceiptAttempt(sent)).rejects.toThrow(changed);
  expect(
    (await app.pinPendingReceiptRequest(resetDraft, { ...request, amount: 1 })).transactionRequest?.amount,
  ).toBe(1);
});

test("deletes the copied photo if the receipt draft can't be saved", async () => {
  const app = await freshStart();
  const unsupportedPhoto = `${app.files.cacheFolder}odd.PNG?size=1`;
  const { failDatabase } = await import('@/testing/platform/database');
  const copied = jest.fn();
  const { failFiles } = await import('@/testing/platform/files');
  failFiles((call, uri) => {
    if (call === 'copy') copied(uri);
    return null;
  });
  await app.files.writeBytes(unsupportedPhoto, new Uint8Array([7]));
  failDatabase((sql) => (sql.startsWith('INSERT') ? new Error('full') : null));
  await expect(app.savePendingReceiptDraft({ ...app.reading, imageUri: unsupportedPhoto })).rejects.toThrow(
    'full',
  );
  expect([copied.mock.calls.length, await app.photosOf(owner)]).toEqual([1, []]);

  failDatabase(null);
  const { imageUri } = await app.savePendingReceiptDraft({ ...app.reading, imageUri: unsupportedPhoto });
  expect(imageUri).toMatch(/\.png$/);
  expect(await app.files.readBytes(imageUri)).toEqual(new Uint8Array([7]));
});

test("doesn't delete the receipt drafts of other users", async () => {
  const app = await freshStart();
  const { purgeRetiredReceiptOwner } = await import('./purgeRetiredReceiptOwner');
  const { retireOfflineCacheOwner } = await import('@/src/vault/ownerAccess');
  const save = (userId: string, draftId: string): Promise<PendingReceiptDraft> =>
    app.savePendingReceiptDraft({ ...app.reading, id: draftId, userId });
  const other = id.replace('0b', '1c');
  await save(owner, id);
  const otherOwnersDraft = await save('minh', other);
  // Older versions of the app stored all photos in this folder.
  const shared = `${app.files.documentsFolder}receipt-drafts/`;
  for (const name of [`${id}.jpg`, `${id}-${other}.tmp`, `${other}.png`, 'note.txt']) {
    await app.files.writeBytes(shared + name, new Uint8Array(1));
  }

  await expect(purgeRetiredReceiptOwner(owner)).rejects.toThrow(
    'Receipt owner must be retired before erasure',
  );
  await retireOfflineCacheOwner(owner);
  await purgeRetiredReceiptOwner(owner);
  await purgeRetiredReceiptOwner(owner);
  expect(await app.photosOf(owner)).toEqual([]);
  expect((await app.files.listFolder(shared)).map(({ name }) => name).toSorted()).toEqual([
    `${other}.png`,
    'note.txt',
  ]);
  expect(await app.getPendingReceiptDraft(other, 'minh')).toEqual(otherOwnersDraft);
  await expect(app.getPendingReceiptDraft(id, owner)).rejects.toThrow('Owner cache is retired');
});
