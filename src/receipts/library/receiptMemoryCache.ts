import type { CloudReceipt } from '@/src/session/apiReplies';

/*
 * The receipts that were seen since the app started, so that a screen shows one at once while it asks for the latest
 * copy. Whatever is in here belongs to everybody who asks: replace it, never change it.
 */

const mostReceipts = 200;
const receipts = new Map<string, CloudReceipt>();
const receiptOfTransaction = new Map<string, string>();

const keyOf = (owner: string, id: string) => `${owner}:${id}`;

export function rememberReceipt(owner: string, receipt: CloudReceipt): void {
  const key = keyOf(owner, receipt.id);
  const known = receipts.get(key);
  // Lists tell less than the receipt itself does.
  const knownIsFuller = known?.lineItems && !receipt.lineItems && known.version === receipt.version;
  if (!knownIsFuller) receipts.set(key, receipt);
  if (receipt.transactionId) receiptOfTransaction.set(keyOf(owner, receipt.transactionId), receipt.id);

  const [oldest] = receipts.keys();
  if (receipts.size > mostReceipts) receipts.delete(oldest!);
}

export const recallReceipt = (owner: string, receiptId: string): CloudReceipt | null =>
  receipts.get(keyOf(owner, receiptId)) ?? null;

export function recallTransactionReceipt(owner: string, transactionId: string): CloudReceipt | null {
  const id = receiptOfTransaction.get(keyOf(owner, transactionId));
  return id === undefined ? null : recallReceipt(owner, id);
}
