import { canAttachReceipt } from '../parser/canAttachReceipt';
import { LEAST_TOTAL } from '../parser/money';
import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';
import type { ReceiptDraft } from '../parser/receiptTypes';

export const READINGS_DIFFER =
  'Hai lần đọc ảnh cho kết quả khác nhau. Hãy đối chiếu tổng tiền và ngày với hóa đơn.';

export const showsTotal = ({ amount }: ReceiptDraft): boolean => amount !== null && amount >= LEAST_TOTAL;

/**
 * What two readings of one photo give together, when the first shows no total. How sure the recogniser is of its digits
 * says little: unless the items add up to the total and nothing else differs, the person is asked.
 */
export function joinReadings(first: ReceiptDraft, second: ReceiptDraft): ReceiptDraft {
  if (!showsTotal(second)) return first.amount === null ? first : asked(first);
  // The text is kept with the transaction, so it has to pass for a receipt by itself.
  const isSecondBetter = canAttachReceipt(second) || !canAttachReceipt(first);
  const [main, other] = isSecondBetter ? [second, first] : [first, second];
  const joined: ReceiptDraft = {
    ...main,
    amount: second.amount,
    amountConfidence: second.amountConfidence,
    ...(main.merchant === null && { merchant: other.merchant, merchantConfidence: other.merchantConfidence }),
    ...(main.date === null && { date: other.date, dateConfidence: other.dateConfidence }),
    lineItems: main.lineItems.length > 0 ? main.lineItems : other.lineItems,
  };
  const isSure =
    isReconciled(joined) &&
    first.amount === null &&
    agree(first.date, second.date) &&
    agree(first.merchant, second.merchant);
  return isSure ? joined : asked(joined);
}

const asked = (draft: ReceiptDraft) => ({ ...draft, needsReview: true, reviewReason: READINGS_DIFFER });

/** What only one of them read, the other doesn't contradict. */
const agree = (one: string | null, other: string | null) =>
  one === null || other === null || normalizeReceiptLabel(one) === normalizeReceiptLabel(other);

/** Nothing to review, and the items add up to the total. */
export function isReconciled({ amount, lineItems, needsReview }: ReceiptDraft): boolean {
  const sum = lineItems.reduce((all, { total }) => all + total, 0);
  return (
    amount !== null &&
    lineItems.length > 0 &&
    !needsReview &&
    lineItems.every(({ confidence }) => confidence >= 0.7) &&
    Math.abs(sum - amount) <= 1
  );
}
