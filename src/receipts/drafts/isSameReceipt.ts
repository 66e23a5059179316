import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';
import { calendarReceiptDay } from '../receiptDays';
import type { PendingReceiptDraft } from './pendingDraft';

/** The values that were read from one photo of a receipt. */
export interface PhotographedReceipt
  extends Pick<
    PendingReceiptDraft,
    'id' | 'userId' | 'merchant' | 'amount' | 'purchasedAt' | 'rawText' | 'lineItems' | 'createdAt'
  > {
  /** The amount and the date that the user sees in the transaction form. */
  transactionRequest: Pick<TransactionCreateRequest, 'amount' | 'occurredAt'> | null;
}

/** True if both receipts have the same day and total. */
export function mayBeSamePurchase(one: PhotographedReceipt, other: PhotographedReceipt): boolean {
  const otherPurchaseKeys = getPurchaseKeys(other);
  return getPurchaseKeys(one).some((key) => otherPurchaseKeys.includes(key));
}

/** Returns the day and the total as one text, for example "2026-03-02 35000". */
function getPurchaseKeys({ transactionRequest: editedRequest, ...read }: PhotographedReceipt): string[] {
  const readAndEditedValues = editedRequest
    ? [read, { ...read, amount: editedRequest.amount, purchasedAt: editedRequest.occurredAt }]
    : [read];
  return readAndEditedValues.map((values) => `${calendarReceiptDay(values)} ${values.amount}`);
}

const maxRetakeDelayMs = 10 * 60_000;

/** True if both photos show the same receipt. */
export function isSameReceipt(one: PhotographedReceipt, other: PhotographedReceipt): boolean {
  const text = getComparableText(one);
  return (
    mayBeSamePurchase(one, other) &&
    text !== null &&
    text === getComparableText(other) &&
    Math.abs(Date.parse(one.createdAt) - Date.parse(other.createdAt)) <= maxRetakeDelayMs
  );
}

/** Returns the names and numbers on the receipt, because other words are often misread. */
function getComparableText({ merchant, rawText, lineItems }: PhotographedReceipt): string | null {
  const numbersInText = rawText?.match(/\d+/g);
  if (!numbersInText) return null;
  const items = lineItems.map(({ name, quantity, total }) => [normalizeReceiptLabel(name), quantity, total]);
  return JSON.stringify([normalizeReceiptLabel(merchant), items, numbersInText]);
}
