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
  /** Maps the id of each transaction to its time. */
  transactionTimes: ReadonlyMap<string, string>,
  signal: AbortSignal,
  onUpdate: (rows: ReceiptGalleryRow[]) => void,
): Promise<void> {
  const storedPreviews = [...(await listGuestReceiptPreviews())].filter(([id]) => transactionTimes.has(id));

  /** Creates the entry of a receipt in the calendar. */
  const createGalleryRow = (
    id: string,
    preview: GuestReceiptPreview | null = null,
  ): ReceiptGalleryRow | null => {
    const day = calendarReceiptDay({ purchasedAt: preview?.purchasedAt }, transactionTimes.get(id));
    if (!day?.startsWith(month)) return null;
    const { merchant, thumbnailUri } = preview ?? {};
    return { id, day, title: merchant || 'Hóa đơn', path: null, transactionId: id, thumbnailUri };
  };
  // Keeps the rows in memory, because creating them is slow.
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
