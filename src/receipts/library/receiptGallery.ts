import { getFileInfo } from '@/src/platform/files';
import { tandryApi } from '@/src/session/tandryApi';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { calendarReceiptDay } from '../receiptDays';
import { loadCloudReceiptImage, receiptPhotoFile } from './receiptPhotoCache';
import { createReceiptThumbnail, isThumbnail, maxThumbnailLength } from './receiptThumbnail';

/** A receipt in the calendar. */
export interface ReceiptGalleryRow {
  id: string;
  /** The day on which the calendar shows the receipt, as "YYYY-MM-DD". */
  day: string;
  title: string;
  /** The path of the photo on the server. */
  path: string | null;
  transactionId: string | null;
  /** The photo as a file, a link or a data URI. Undefined until it is loaded. */
  uri?: string;
  thumbnailUri?: string;
}

export interface ReceiptGalleryResult {
  rows: ReceiptGalleryRow[];
  /** True if the receipts come from the cache, because the server hasn't replied. */
  stale: boolean;
}

export interface ReceiptThumbnailEntry {
  path: string;
  thumbnailUri: string;
}

const rowsCacheKey = 'receipt-gallery';
const thumbnailsCacheKey = 'receipt-thumbnails';
/** The cache key of photos from older versions of the app. */
const legacyPhotosCacheKey = 'receipt-images';
/** The maximum length of all stored thumbnails together, in characters. */
const maxTotalThumbnailLength = 2_097_152;

/** Loads all receipts of an account, and the photos of one month. */
export async function loadCloudReceiptGallery(
  owner: string,
  accessToken: string,
  month: string,
  /** Maps the id of each transaction to its time. */
  transactionTimes: ReadonlyMap<string, string>,
  signal: AbortSignal,
  onUpdate?: (gallery: ReceiptGalleryResult) => void,
): Promise<ReceiptGalleryResult> {
  const thumbnails = await readCachedList(owner, thumbnailsCacheKey);
  let gallery: ReceiptGalleryResult;
  const updateGallery = (rows: ReceiptGalleryRow[], stale: boolean) => {
    gallery = { rows, stale };
    if (!signal.aborted) onUpdate?.(gallery);
    return gallery;
  };

  const readCachedRows = async () =>
    (await readOfflineCache<ReceiptGalleryRow[]>(owner, rowsCacheKey))?.value ?? null;
  const cachedRows = onUpdate ? await readCachedRows().catch(() => null) : null;
  if (cachedRows) updateGallery(hydrateReceiptPreviews(cachedRows, thumbnails), true);
  try {
    const rows = await fetchReceiptRows(accessToken, transactionTimes, signal);
    await writeOfflineCache(owner, rowsCacheKey, rows).catch(() => {});
    gallery = updateGallery(hydrateReceiptPreviews(rows, thumbnails), false);
  } catch (error) {
    const rows = cachedRows ?? (await readCachedRows());
    if (!rows) throw error;
    gallery = updateGallery(hydrateReceiptPreviews(rows, thumbnails), true);
  }

  const findPhoto = gallery.stale
    ? createPhotoFinder(owner)
    : (path: string) => loadCloudReceiptImage(owner, path, signal);
  const updateRow = ({ id }: ReceiptGalleryRow, changes: Partial<ReceiptGalleryRow>) =>
    updateGallery(
      gallery.rows.map((row) => (row.id === id ? { ...row, ...changes } : row)),
      gallery.stale,
    );
  let hasNewThumbnails = false;
  for (const row of gallery.rows.filter(({ day }) => day.startsWith(month))) {
    if (signal.aborted) break;
    if (row.thumbnailUri || !row.path?.startsWith(`${owner}/`)) continue;
    const uri = await findPhoto(row.path);
    if (!uri || signal.aborted) continue;
    updateRow(row, { uri });
    const createThumbnail = () => createReceiptThumbnail(uri);
    const thumbnailUri = await withLocalOwnerAccess(owner, createThumbnail).catch(() => undefined);
    if (!thumbnailUri || signal.aborted) continue;
    updateRow(row, { thumbnailUri });
    hasNewThumbnails = true;
  }
  if (signal.aborted) throw new Error('aborted');
  if (hasNewThumbnails) {
    await writeOfflineCache(owner, thumbnailsCacheKey, selectThumbnailsToStore(gallery.rows)).catch(() => {});
  }
  return gallery;
}

async function fetchReceiptRows(
  accessToken: string,
  transactionTimes: ReadonlyMap<string, string>,
  signal: AbortSignal,
): Promise<ReceiptGalleryRow[]> {
  if (!tandryApi) throw new Error('unavailable');
  const { receipts } = await tandryApi.listReceipts(accessToken, signal);
  return receipts.flatMap((receipt) => {
    const { id, merchant, storagePath, transactionId } = receipt;
    const day = calendarReceiptDay(receipt, transactionTimes.get(transactionId ?? ''));
    return day ? [{ id, day, title: merchant || 'Hóa đơn', path: storagePath, transactionId }] : [];
  });
}

/** Returns a function that finds a photo on the device. */
function createPhotoFinder(owner: string) {
  let legacyPhotos: Promise<Map<string, string>> | null = null;
  return async (path: string): Promise<string | null> => {
    const file = receiptPhotoFile(path);
    if (file && (await getFileInfo(file).catch(() => null))) return file;
    legacyPhotos ??= readCachedList(owner, legacyPhotosCacheKey).then(indexReceiptImagePaths);
    return (await legacyPhotos).get(path) ?? null;
  };
}

const readCachedList = (owner: string, cacheKey: string): Promise<unknown[]> =>
  readOfflineCache(owner, cacheKey).then(
    (stored) => (Array.isArray(stored?.value) ? stored.value : []),
    () => [],
  );

/** Returns a map from paths to photos. */
export function indexReceiptImagePaths(images: unknown[]): Map<string, string> {
  const photoEntries = images as { path: string; dataUri: string; usedAt: number }[];
  const photosSortedByUse = [...photoEntries].sort((one, other) => one.usedAt - other.usedAt);
  return new Map(photosSortedByUse.map(({ path, dataUri }) => [path, dataUri]));
}

/** Adds the stored thumbnails to the receipts. */
export function hydrateReceiptPreviews(
  rows: ReceiptGalleryRow[],
  thumbnails: unknown[],
): ReceiptGalleryRow[] {
  const thumbnailEntries = thumbnails as (Partial<ReceiptThumbnailEntry> | null)[];
  const thumbnailsByPath = new Map(
    thumbnailEntries.flatMap((entry) =>
      typeof entry?.path === 'string' && isThumbnail(entry.thumbnailUri)
        ? [[entry.path, entry.thumbnailUri] as const]
        : [],
    ),
  );
  return rows.map(({ thumbnailUri: _, ...row }) => {
    const thumbnailUri = thumbnailsByPath.get(row.path ?? '');
    return thumbnailUri ? { ...row, thumbnailUri } : row;
  });
}

/** Returns as many thumbnails as the storage limit allows. */
export function selectThumbnailsToStore(rows: ReceiptGalleryRow[]): ReceiptThumbnailEntry[] {
  let remainingCharacters = maxTotalThumbnailLength;
  return rows.flatMap(({ path, thumbnailUri }) => {
    if (!path || !thumbnailUri || thumbnailUri.length > Math.min(maxThumbnailLength, remainingCharacters))
      return [];
    remainingCharacters -= thumbnailUri.length;
    return [{ path, thumbnailUri }];
  });
}
