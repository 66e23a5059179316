import type { CloudReceipt } from '@/src/session/apiReplies';

/* Keeps loaded receipts in memory, so that screens can show them immediately. Never modify these receipts. */

const maxCachedReceipts = 200;
const cachedReceipts = new Map<string, CloudReceipt>();
const receiptIdByTransaction = new Map<string, string>();

const getCacheKey = (owner: string, id: string) => `${owner}:${id}`;

export function rememberReceipt(owner: string, receipt: CloudReceipt): void {
  const cacheKey = getCacheKey(owner, receipt.id);
  const cachedReceipt = cachedReceipts.get(cacheKey);
  // True if the cached receipt has items, but the new copy of this receipt has no items.
  const isCachedReceiptMoreComplete =
    cachedReceipt?.lineItems && !receipt.lineItems && cachedReceipt.version === receipt.version;
  if (!isCachedReceiptMoreComplete) cachedReceipts.set(cacheKey, receipt);
  if (receipt.transactionId)
    receiptIdByTransaction.set(getCacheKey(owner, receipt.transactionId), receipt.id);

  const [oldest] = cachedReceipts.keys();
  if (cachedReceipts.size > maxCachedReceipts) cachedReceipts.delete(oldest!);
}

export const recallReceipt = (owner: string, receiptId: string): CloudReceipt | null =>
  cachedReceipts.get(getCacheKey(owner, receiptId)) ?? null;

export function recallTransactionReceipt(owner: string, transactionId: string): CloudReceipt | null {
  const id = receiptIdByTransaction.get(getCacheKey(owner, transactionId));
  return id === undefined ? null : recallReceipt(owner, id);
}
