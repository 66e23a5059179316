import { randomUuid } from '@/src/platform/encryption';
import { cacheFolder, listFolder, readBytes, writeBytes } from '@/src/platform/files';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { createBackendClient } from '@/testing/createSupabaseClient';
import { failFiles } from '@/testing/platform/files';
import { pictures } from '@/testing/platform/images';
import { anAccount } from '@/testing/records';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { storeReceipt } from '@/testing/storeReceipt';
import type { ReceiptGalleryResult } from './receiptGallery';
import { createReceiptThumbnail, thumbnailSize } from './receiptThumbnail';

let mockBackend: ReturnType<typeof createBackendClient>;
jest.mock('@/src/session/supabase', () => ({ supabase: async () => mockBackend }));

let server: FakeServer;
let gallery: typeof import('./receiptGallery');
let cache: typeof import('./receiptPhotoCache');
const photo = new Uint8Array([0xff, 0xd8, 1, 2, 3]);

beforeAll(async () => {
  server = await startFakeServer();
  Object.assign(process.env, server.appSettings);
  gallery = await import('./receiptGallery');
  cache = await import('./receiptPhotoCache');
});
afterEach(() => server.bringBack());
afterAll(() => server.stop());

/** Somebody with a receipt for each of these days. */
async function somebodyWithReceipts(...days: string[]) {
  const account = server.addAccount();
  const token = server.signIn(account).access_token;
  mockBackend = createBackendClient(server, account);
  server.fill(account, { accounts: [anAccount({ id: randomUuid() })] });
  for (const [index, day] of days.entries()) {
    const occurredAt = `${day}T05:00:00.000Z`;
    const { storagePath } = await storeReceipt(server, account, { name: `${index}`, occurredAt, photo });
    pictures.set(cache.receiptPhotoFile(storagePath)!, { width: 4000, height: 3000 });
  }
  const transactions = server.stored('transactions', account);
  const times = new Map(transactions.map(({ id, occurredAt }) => [id, occurredAt]));
  const load = async (month: string, signal = new AbortController().signal) => {
    const news: ReceiptGalleryResult[] = [];
    const tell = (latest: ReceiptGalleryResult) => news.push(latest);
    const result = await gallery.loadCloudReceiptGallery(account.id, token, month, times, signal, tell);
    return { ...result, news };
  };
  return { account, load };
}

test('the month on screen gets its photos and thumbnails, and keeps them without a connection', async () => {
  const { account, load } = await somebodyWithReceipts('2026-03-02', '2026-02-27');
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
    first.news.map(({ rows, stale }) => [Boolean(rows[0]!.uri), Boolean(rows[0]!.thumbnailUri), stale]),
  ).toEqual([
    [false, false, false],
    [true, false, false],
    [true, true, false],
  ]);
  expect(first.news[2]!.rows[1]).toBe(first.news[0]!.rows[1]);

  server.cutOff();
  const legacy = { path: `${account.id}/receipts/1.jpg`, dataUri: 'data:image/png;base64,AAAA', usedAt: 1 };
  await writeOfflineCache(account.id, 'receipt-images', [
    legacy,
    { ...legacy, dataUri: 'data:,', usedAt: 0 },
  ]);
  const again = await load('2026-02');
  expect(again.stale).toBe(true);
  expect(again.news[0]).toMatchObject({
    stale: true,
    rows: [{ thumbnailUri: first.rows[0]!.thumbnailUri }, {}],
  });
  expect(again.rows[1]!.uri).toBe(legacy.dataUri);
});

test('without a connection and without rows, or once nobody looks any more, the loading fails', async () => {
  const { account, load } = await somebodyWithReceipts('2026-03-02');
  const gone = new AbortController();
  gone.abort();
  await expect(load('2026-03', gone.signal)).rejects.toThrow('aborted');
  server.cutOff();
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
])('the copy of %s is %s', (path, file) => {
  expect(cache.receiptPhotoFile(path)).toBe(file && cacheFolder + file);
});

test('a saved photo takes the place of an older copy, and leaves nothing behind when that fails', async () => {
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

test('thumbnails are small, and only as many are kept as there is room for', async () => {
  expect(thumbnailSize({ width: 4000, height: 3000 })).toEqual({ width: 96, height: 72 });
  expect(thumbnailSize({ width: 50, height: 80 })).toEqual({ width: 50, height: 80 });
  expect(thumbnailSize({ width: 1, height: 5000 })).toEqual({ width: 1, height: 96 });
  await expect(createReceiptThumbnail('file:///nothing.jpg')).rejects.toThrow();

  const rows = Array.from({ length: 20 }, (_, index) => ({
    id: `${index}`,
    day: '2026-03-02',
    title: 'Phở',
    transactionId: null,
    path: `lan/${index}`,
    thumbnailUri: 'data:image/jpeg;base64,'.padEnd(120_000, 'A'),
  }));
  const kept = gallery.thumbnailsToKeep(rows);
  expect(kept).toHaveLength(17);
  const tooLong = { path: 'lan/0', thumbnailUri: 'data:image/jpeg;base64,'.padEnd(131_105, 'A') };
  const shown = gallery.hydrateReceiptPreviews(rows, [null, tooLong, { path: 'lan/1' }, kept[2]]);
  expect(shown.filter(({ thumbnailUri }) => thumbnailUri).map(({ id }) => id)).toEqual(['2']);
});
