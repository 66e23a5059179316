import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { captureJournal } from './captureJournal';
import type { PhotographedReceipt } from './isSameReceipt';
import { toStorableLineItems } from './storedLineItems';

/** Returns the values of a photographed receipt. Null if the receipt is no longer stored. */
export async function getCapturedReceipt(
  owner: string,
  captureId: string,
  transactionRequest: TransactionCreateRequest,
): Promise<PhotographedReceipt | null> {
  const captureDraft = await captureJournal.load(owner).catch(() => null);
  if (captureDraft?.id !== captureId) return null;
  const { id, title, amount, purchasedAt, rawText, lineItems } = captureDraft;
  return {
    id,
    userId: owner,
    merchant: title,
    amount: Number(amount),
    purchasedAt,
    rawText,
    lineItems: toStorableLineItems(lineItems),
    createdAt: new Date().toISOString(),
    transactionRequest,
  };
}
