import { randomUuid } from '@/src/platform/encryption';
import { cacheFolder, listFolder, readBytes, writeBytes } from '@/src/platform/files';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { createSupabaseClient } from '@/testing/createSupabaseClient';
import { failFiles } from '@/testing/platform/files';
import { fakeImages } from '@/testing/platform/images';
import { anAccount } from '@/testing/records';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { storeReceipt } from '@/testing/storeReceipt';
import type { ReceiptGalleryResult } from './receiptGallery';
import { createReceiptThumbnail, getThumbnailSize } from './receiptThumbnail';

let mockBackend: ReturnType<typeof createSupabaseClient>;
jest.mock('@/src/session/supabase', () => ({ supabase: async () => mockBackend }));

let server: FakeServer;
let gallery: typeof import('./receiptGallery');
let cache: typeof import('./receiptPhotoCache');
const photo = new Uint8Array([0xff, 0xd8, 1, 2, 3]);

beforeAll(async () => {
  server = await startFakeServer();
  Object.assign(process.env, server.appEnvironment);
  gallery = await import('./receiptGallery');
  cache = await import('./receiptPhotoCache');
});
afterEach(() => server.goOnline());
afterAll(() => server.stop());

/** Creates a user with one receipt for each day. */
async function createUserWithReceipts(...days: string[]) {
  const account = server.addAccount();
  const token = server.signIn(account).access_token;
  mockBackend = createSupabaseClient(server, account);
  server.fill(account, { accounts: [anAccount({ id: randomUuid() })] });
  for (const [index, day] of days.entries()) {
    const occurredAt = `${day}T05:00:00.000Z`;
    const { storagePath } = await storeReceipt(server, account, { name: `${index}`, occurredAt, photo });
    fakeImages.set(cache.receiptPhotoFile(storagePath)!, { width: 4000, height: 3000 });
  }
  const transactions = server.stored('transactions', account);
  const times = new Map(transactions.map(({ id, occurredAt }) => [id, occurredAt]));
  const load = async (month: string, signal = new AbortController().signal) => {
    const updates: ReceiptGalleryResult[] = [];
    const onUpdate = (latest: ReceiptGalleryResult) => updates.push(latest);
    const result = await gallery.loadCloudReceiptGallery(account.id, token, month, times, signal, onUpdate);
    return { ...result, updates };
  };
  return { account, load };
}

test('shows saved receipt photos while offline', async () => {
  const { account, load } = await createUserWithReceipts('2026-03-02', '2026-02-27');
  const first = await load('2026-03');
  expect(first.rows).toEqual([
    expect.objectContaining({
      day: '2026-03-02',
      title: 'PHỞ THÌN',
      uri: cache.receiptPhotoFile(`${account.id}/receipts/0.jpg`),
      thumbnailUri: expect.stringMatching(/^data:image\/jpeg;base64,/),
    }),
    expect.not.objectContaining({ uri: expect.anything() }),
  ]);
  expect(await readBytes(first.rows[0]!.uri!)).toEqual(photo);
  expect(
    first.updates.map(({ rows, stale }) => [Boolean(rows[0]!.uri), Boolean(rows[0]!.thumbnailUri), stale]),
  ).toEqual([
    [false, false, false],
    [true, false, false],
    [true, true, false],
  ]);
  expect(first.updates[2]!.rows[1]).toBe(first.updates[0]!.rows[1]);

  server.goOffline();
  const legacy = { path: `${account.id}/receipts/1.jpg`, dataUri: 'data:image/png;base64,AAAA', usedAt: 1 };
  await writeOfflineCache(account.id, 'receipt-images', [
    legacy,
    { ...legacy, dataUri: 'data:,', usedAt: 0 },
  ]);
  const again = await load('2026-02');
  expect(again.stale).toBe(true);
  expect(again.updates[0]).toMatchObject({
    stale: true,
    rows: [{ thumbnailUri: first.rows[0]!.thumbnailUri }, {}],
  });
  expect(again.rows[1]!.uri).toBe(legacy.dataUri);
});

test("throws an error if the receipts can't be loaded", async () => {
  const { account, load } = await createUserWithReceipts('2026-03-02');
  const aborted = new AbortController();
  aborted.abort();
  await expect(load('2026-03', aborted.signal)).rejects.toThrow('aborted');
  server.goOffline();
  await writeOfflineCache(account.id, 'receipt-gallery', null);
  await expect(load('2026-03')).rejects.toMatchObject({ status: 0 });
  expect(await readOfflineCache(account.id, 'receipt-thumbnails')).toBeNull();
});

test.each([
  ['lan/receipts/a.jpg', 'receipt-photos/lan/receipts!a.jpg'],
  ['lan/../minh/a.jpg', null],
  ['lan//a.jpg', null],
  ['lan/', null],
  ['lan', null],
  ['lan/phở.jpg', null],
  [`${'a'.repeat(129)}/a.jpg`, null],
])('converts the photo path "%s" to the file name %s', (path, file) => {
  expect(cache.receiptPhotoFile(path)).toBe(file && cacheFolder + file);
});

test('replaces an old photo in the cache', async () => {
  const source = `${cacheFolder}photo.jpg`;
  const path = 'lan/receipts/a.jpg';
  const file = cache.receiptPhotoFile(path)!;
  await writeBytes(file, new Uint8Array([1]));
  await writeBytes(source, photo);
  expect(await cache.seedReceiptPhotoCache('lan', path, source)).toBe(file);
  expect(await readBytes(file)).toEqual(photo);
  expect(await cache.seedReceiptPhotoCache('minh', path, source)).toBeNull();

  failFiles((call) => (call === 'move' ? new Error('The disk is full.') : null));
  expect(await cache.seedReceiptPhotoCache('lan', path, source)).toBeNull();
  failFiles(null);
  expect(await listFolder(file.slice(0, file.lastIndexOf('/') + 1))).toHaveLength(1);
});

test('stores only a limited number of small preview photos', async () => {
  expect(getThumbnailSize({ width: 4000, height: 3000 })).toEqual({ width: 96, height: 72 });
  expect(getThumbnailSize({ width: 50, height: 80 })).toEqual({ width: 50, height: 80 });
  expect(getThumbnailSize({ width: 1, height: 5000 })).toEqual({ width: 1, height: 96 });
  await expect(createReceiptThumbnail('file:///nothing.jpg')).rejects.toThrow();

  const rows = Array.from({ length: 20 }, (_, index) => ({
    id: `${index}`,
    day: '2026-03-02',
    title: 'Phở',
    transactionId: null,
    path: `lan/${index}`,
    thumbnailUri: 'data:image/jpeg;base64,'.padEnd(120_000, 'A'),
  }));
  const kept = gallery.selectThumbnailsToStore(rows);
  expect(kept).toHaveLength(17);
  const tooLong = { path: 'lan/0', thumbnailUri: 'data:image/jpeg;base64,'.padEnd(131_105, 'A') };
  const shown = gallery.hydrateReceiptPreviews(rows, [null, tooLong, { path: 'lan/1' }, kept[2]]);
  expect(shown.filter(({ thumbnailUri }) => thumbnailUri).map(({ id }) => id)).toEqual(['2']);
});
