import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';
import { calendarReceiptDay } from '../receiptDays';
import type { PendingReceiptDraft } from './pendingDraft';

/** A receipt as one photo of it was read. */
export interface PhotographedPaper
  extends Pick<
    PendingReceiptDraft,
    'id' | 'userId' | 'merchant' | 'amount' | 'purchasedAt' | 'rawText' | 'lineItems' | 'createdAt'
  > {
  /** As it stands in its form, where what was misread is put right. */
  transactionRequest: Pick<TransactionCreateRequest, 'amount' | 'occurredAt'> | null;
}

/** The same total on the same day: one purchase that was photographed twice, or a second coffee. */
export function mayBeSamePurchase(one: PhotographedPaper, other: PhotographedPaper): boolean {
  const purchases = purchasesOf(other);
  return purchasesOf(one).some((purchase) => purchases.includes(purchase));
}

/** Day and total as they were read, and as they were put right. */
function purchasesOf({ transactionRequest: form, ...read }: PhotographedPaper): string[] {
  const readings = form ? [read, { ...read, amount: form.amount, purchasedAt: form.occurredAt }] : [read];
  return readings.map((reading) => `${calendarReceiptDay(reading)} ${reading.amount}`);
}

const longestRetakeMs = 10 * 60_000;

/**
 * Whether two photos show one paper beyond doubt, so that the later one holds all that the earlier one does. The second
 * coffee has another time or number on its bill; tickets that bear neither are the same only within minutes.
 */
export function isSamePaper(one: PhotographedPaper, other: PhotographedPaper): boolean {
  const wording = wordingOf(one);
  return (
    mayBeSamePurchase(one, other) &&
    wording !== null &&
    wording === wordingOf(other) &&
    Math.abs(Date.parse(one.createdAt) - Date.parse(other.createdAt)) <= longestRetakeMs
  );
}

/** Some letter is read differently each time, so only those of shop and goods count, and all numbers. */
function wordingOf({ merchant, rawText, lineItems }: PhotographedPaper): string | null {
  const numbers = rawText?.match(/\d+/g);
  if (!numbers) return null;
  const goods = lineItems.map(({ name, quantity, total }) => [normalizeReceiptLabel(name), quantity, total]);
  return JSON.stringify([normalizeReceiptLabel(merchant), goods, numbers]);
}
