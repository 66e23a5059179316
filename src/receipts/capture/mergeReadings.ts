import { canAttachReceipt } from '../parser/canAttachReceipt';
import { MIN_TOTAL_DONG } from '../parser/money';
import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';
import type { ReceiptDraft } from '../parser/receiptTypes';

export const READINGS_DIFFER_MESSAGE =
  'Hai lần đọc ảnh cho kết quả khác nhau. Hãy đối chiếu tổng tiền và ngày với hóa đơn.';

export const hasPlausibleTotal = ({ amount }: ReceiptDraft): boolean =>
  amount !== null && amount >= MIN_TOTAL_DONG;

/** Combines the results of reading the same photo twice. */
export function mergeReadings(first: ReceiptDraft, second: ReceiptDraft): ReceiptDraft {
  if (!hasPlausibleTotal(second)) return first.amount === null ? first : markForReview(first);
  // Prefers the result that looks like a receipt.
  const isSecondReadingBetter = canAttachReceipt(second) || !canAttachReceipt(first);
  const [preferred, other] = isSecondReadingBetter ? [second, first] : [first, second];
  const mergedDraft: ReceiptDraft = {
    ...preferred,
    amount: second.amount,
    amountConfidence: second.amountConfidence,
    ...(preferred.merchant === null && {
      merchant: other.merchant,
      merchantConfidence: other.merchantConfidence,
    }),
    ...(preferred.date === null && { date: other.date, dateConfidence: other.dateConfidence }),
    lineItems: preferred.lineItems.length > 0 ? preferred.lineItems : other.lineItems,
  };
  const isMergedDraftCertain =
    isTotalConfirmedByItems(mergedDraft) &&
    first.amount === null &&
    areEqualOrMissing(first.date, second.date) &&
    areEqualOrMissing(first.merchant, second.merchant);
  return isMergedDraftCertain ? mergedDraft : markForReview(mergedDraft);
}

const markForReview = (draft: ReceiptDraft) => ({
  ...draft,
  needsReview: true,
  reviewReason: READINGS_DIFFER_MESSAGE,
});

/** True if the values are equal or one of them is missing. */
const areEqualOrMissing = (one: string | null, other: string | null) =>
  one === null || other === null || normalizeReceiptLabel(one) === normalizeReceiptLabel(other);

/** True if the items add up to the total and no value is uncertain. */
export function isTotalConfirmedByItems({ amount, lineItems, needsReview }: ReceiptDraft): boolean {
  const itemsTotal = lineItems.reduce((all, { total }) => all + total, 0);
  return (
    amount !== null &&
    lineItems.length > 0 &&
    !needsReview &&
    lineItems.every(({ confidence }) => confidence >= 0.7) &&
    Math.abs(itemsTotal - amount) <= 1
  );
}
