import { calendarReceiptDay } from '../receiptDays';
import {
  createGuestReceiptPreview,
  type GuestReceiptPreview,
  listGuestReceiptPreviews,
} from './guestReceipts';
import type { ReceiptGalleryRow } from './receiptGallery';
import { createReceiptThumbnail } from './receiptThumbnail';

/** Loads the receipts of a month in device-only mode. Calls `onUpdate` whenever the list changes. */
export async function loadGuestReceiptGallery(
  month: string,
  /** The time of each transaction, by transaction id. Receipts without a transaction in this map are left out. */
  transactionTimes: ReadonlyMap<string, string>,
  signal: AbortSignal,
  onUpdate: (rows: ReceiptGalleryRow[]) => void,
): Promise<void> {
  const storedPreviews = [...(await listGuestReceiptPreviews())].filter(([id]) => transactionTimes.has(id));

  /** If there is no preview yet, the receipt is shown on the day of its transaction. */
  const createGalleryRow = (
    id: string,
    preview: GuestReceiptPreview | null = null,
  ): ReceiptGalleryRow | null => {
    const day = calendarReceiptDay({ purchasedAt: preview?.purchasedAt }, transactionTimes.get(id));
    if (!day?.startsWith(month)) return null;
    const { merchant, thumbnailUri } = preview ?? {};
    return { id, day, title: merchant || 'Hóa đơn', path: null, transactionId: id, thumbnailUri };
  };
  // The rows are cached, because finding the day of a receipt in the local time zone is slow.
  const rows = new Map(storedPreviews.map(([id, preview]) => [id, createGalleryRow(id, preview)]));
  const notifyListener = () => {
    if (!signal.aborted) onUpdate([...rows.values()].filter((row) => row !== null));
  };
  notifyListener();

  const idsWithoutPreview = storedPreviews.flatMap(([id, preview]) => (preview ? [] : [id]));
  const visibleIds = new Set(idsWithoutPreview.filter((id) => rows.get(id)));
  for (const id of [...visibleIds, ...idsWithoutPreview.filter((id) => !visibleIds.has(id))]) {
    if (signal.aborted) return;
    const preview = await createGuestReceiptPreview(id, createReceiptThumbnail).catch(() => null);
    rows.set(id, preview && createGalleryRow(id, preview));
    if (visibleIds.has(id) || rows.get(id)) notifyListener();
  }
}
