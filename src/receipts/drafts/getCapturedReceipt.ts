import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { captureJournal } from './captureJournal';
import type { PhotographedPaper } from './isSameReceipt';
import { storableLineItems } from './storedLineItems';

/** The paper of a capture that goes on without its photo; null when the device doesn't know it any more. */
export async function capturedPaper(
  owner: string,
  captureId: string,
  transactionRequest: TransactionCreateRequest,
): Promise<PhotographedPaper | null> {
  const capture = await captureJournal.load(owner).catch(() => null);
  if (capture?.id !== captureId) return null;
  const { id, title, amount, purchasedAt, rawText, lineItems } = capture;
  return {
    id,
    userId: owner,
    merchant: title,
    amount: Number(amount),
    purchasedAt,
    rawText,
    lineItems: storableLineItems(lineItems),
    createdAt: new Date().toISOString(),
    transactionRequest,
  };
}
