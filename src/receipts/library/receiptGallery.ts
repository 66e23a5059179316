import { getFileInfo } from '@/src/platform/files';
import { tandryApi } from '@/src/session/tandryApi';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { calendarReceiptDay } from '../receiptDays';
import { loadCloudReceiptImage, receiptPhotoFile } from './receiptPhotoCache';
import { createReceiptThumbnail, isThumbnail, longestThumbnail } from './receiptThumbnail';

/** A receipt as the calendar shows it. */
export interface ReceiptGalleryRow {
  id: string;
  /** "YYYY-MM-DD" on the phone's calendar. */
  day: string;
  title: string;
  /** Where the photo lies on the server. */
  path: string | null;
  transactionId: string | null;
  /** What can be drawn: a file, a link or a data address. */
  uri?: string;
  thumbnailUri?: string;
}

export interface ReceiptGalleryResult {
  rows: ReceiptGalleryRow[];
  /** The server could not be asked: these are the rows of last time. */
  stale: boolean;
}

export interface ReceiptThumbnailEntry {
  path: string;
  thumbnailUri: string;
}

const rowsResource = 'receipt-gallery';
const thumbnailsResource = 'receipt-thumbnails';
/** Photos that older versions kept whole. Nothing writes it any more. */
const photosResource = 'receipt-images';
/** Of all kept thumbnails together, in characters. */
const thumbnailRoom = 2_097_152;

/**
 * All receipts of an account, with photos and thumbnails for the month on screen. `onUpdate` hears of everything that is
 * known sooner, beginning with the rows of last time; rows that have not changed are the same objects again.
 */
export async function loadCloudReceiptGallery(
  owner: string,
  accessToken: string,
  month: string,
  /** When each transaction happened: its receipt may not tell. */
  transactionTimes: ReadonlyMap<string, string>,
  signal: AbortSignal,
  onUpdate?: (gallery: ReceiptGalleryResult) => void,
): Promise<ReceiptGalleryResult> {
  const thumbnails = await storedList(owner, thumbnailsResource);
  let gallery: ReceiptGalleryResult;
  const show = (rows: ReceiptGalleryRow[], stale: boolean) => {
    gallery = { rows, stale };
    if (!signal.aborted) onUpdate?.(gallery);
    return gallery;
  };

  const storedRows = async () =>
    (await readOfflineCache<ReceiptGalleryRow[]>(owner, rowsResource))?.value ?? null;
  const known = onUpdate ? await storedRows().catch(() => null) : null;
  if (known) show(hydrateReceiptPreviews(known, thumbnails), true);
  try {
    const rows = await listRows(accessToken, transactionTimes, signal);
    await writeOfflineCache(owner, rowsResource, rows).catch(() => {});
    gallery = show(hydrateReceiptPreviews(rows, thumbnails), false);
  } catch (error) {
    const rows = known ?? (await storedRows());
    if (!rows) throw error;
    gallery = show(hydrateReceiptPreviews(rows, thumbnails), true);
  }

  const find = gallery.stale
    ? photoFinder(owner)
    : (path: string) => loadCloudReceiptImage(owner, path, signal);
  const change = ({ id }: ReceiptGalleryRow, by: Partial<ReceiptGalleryRow>) =>
    show(
      gallery.rows.map((row) => (row.id === id ? { ...row, ...by } : row)),
      gallery.stale,
    );
  let hasNew = false;
  for (const row of gallery.rows.filter(({ day }) => day.startsWith(month))) {
    if (signal.aborted) break;
    if (row.thumbnailUri || !row.path?.startsWith(`${owner}/`)) continue;
    const uri = await find(row.path);
    if (!uri || signal.aborted) continue;
    change(row, { uri });
    const make = () => createReceiptThumbnail(uri);
    const thumbnailUri = await withLocalOwnerAccess(owner, make).catch(() => undefined);
    if (!thumbnailUri || signal.aborted) continue;
    change(row, { thumbnailUri });
    hasNew = true;
  }
  if (signal.aborted) throw new Error('aborted');
  if (hasNew) {
    await writeOfflineCache(owner, thumbnailsResource, thumbnailsToKeep(gallery.rows)).catch(() => {});
  }
  return gallery;
}

async function listRows(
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

/** Without a connection, a photo may still be on the device. */
function photoFinder(owner: string) {
  let older: Promise<Map<string, string>> | null = null;
  return async (path: string): Promise<string | null> => {
    const file = receiptPhotoFile(path);
    if (file && (await getFileInfo(file).catch(() => null))) return file;
    older ??= storedList(owner, photosResource).then(indexReceiptImagePaths);
    return (await older).get(path) ?? null;
  };
}

const storedList = (owner: string, resource: string): Promise<unknown[]> =>
  readOfflineCache(owner, resource).then(
    (stored) => (Array.isArray(stored?.value) ? stored.value : []),
    () => [],
  );

/** The photos by their paths; of two with one path the one that was used last. */
export function indexReceiptImagePaths(images: unknown[]): Map<string, string> {
  const entries = images as { path: string; dataUri: string; usedAt: number }[];
  const byUse = [...entries].sort((one, other) => one.usedAt - other.usedAt);
  return new Map(byUse.map(({ path, dataUri }) => [path, dataUri]));
}

/** Gives the rows those thumbnails that are fit to be shown, and no others. */
export function hydrateReceiptPreviews(
  rows: ReceiptGalleryRow[],
  thumbnails: unknown[],
): ReceiptGalleryRow[] {
  const entries = thumbnails as (Partial<ReceiptThumbnailEntry> | null)[];
  const byPath = new Map(
    entries.flatMap((entry) =>
      typeof entry?.path === 'string' && isThumbnail(entry.thumbnailUri)
        ? [[entry.path, entry.thumbnailUri] as const]
        : [],
    ),
  );
  return rows.map(({ thumbnailUri: _, ...row }) => {
    const thumbnailUri = byPath.get(row.path ?? '');
    return thumbnailUri ? { ...row, thumbnailUri } : row;
  });
}

/** As many thumbnails as there is room for, in the order of the rows. */
export function thumbnailsToKeep(rows: ReceiptGalleryRow[]): ReceiptThumbnailEntry[] {
  let room = thumbnailRoom;
  return rows.flatMap(({ path, thumbnailUri }) => {
    if (!path || !thumbnailUri || thumbnailUri.length > Math.min(longestThumbnail, room)) return [];
    room -= thumbnailUri.length;
    return [{ path, thumbnailUri }];
  });
}
