import { receiptCurrencyWarning } from '@/src/receipts/capture/currencyWarning';
import { normalizeReceiptLabel } from '@/src/receipts/parser/normalizeReceiptLabel';
import type { ReceiptDraft } from '@/src/receipts/parser/receiptTypes';
import type { ExpectedReading } from './sampleReceipts';

export const checkedFields = ['total', 'date', 'merchant', 'items'] as const;
export type CheckedField = (typeof checkedFields)[number];

/**
 * "flagged" means that the value is wrong, but the app asks the user to check it. "unnoticed" means that the value is
 * wrong and the app doesn't warn the user.
 */
export type FieldResult = 'correct' | 'flagged' | 'unnoticed';

/**
 * Compares what the app has read with the expected values. If the total is cut off in the photo, a missing total counts
 * as correct, and so do all items.
 */
export function checkReading(
  draft: ReceiptDraft,
  expected: ExpectedReading,
  isTotalCutOff = false,
): Record<CheckedField, FieldResult> {
  const { amount, date, merchant, lineItems, needsReview } = draft;
  const sum = lineItems.reduce((itemSum, { total }) => itemSum + total, 0);
  const resultOf = (isCorrect: boolean, isFlagged: boolean): FieldResult =>
    isCorrect ? 'correct' : needsReview || isFlagged ? 'flagged' : 'unnoticed';
  // If the app detects another currency, it doesn't accept the total, and the user has to type everything.
  const isBlocked = receiptCurrencyWarning(draft.rawText) !== null;
  return {
    total: resultOf(
      !isBlocked && (amount === expected.total || (isTotalCutOff && amount === null)),
      isBlocked,
    ),
    // The app always warns the user if the date is missing, or if the items don't add up to the total.
    date: resultOf(date?.slice(0, 10) === expected.date, date === null),
    merchant: resultOf(isSameText(merchant ?? '', expected.merchant), false),
    items: resultOf(isTotalCutOff || haveSameItems(draft, expected), sum !== amount),
  };
}

/** Ignores accents and punctuation, because many receipts are printed without accents. */
const isSameText = (read: string, printed: string) => normalize(read) === normalize(printed);

const normalize = (text: string) => normalizeReceiptLabel(text).replace(/[^a-z\d]/g, '');

const haveSameItems = ({ lineItems }: ReceiptDraft, { items }: ExpectedReading) =>
  lineItems.length === items.length &&
  lineItems.every(({ name, quantity, total }, index) => {
    const printed = items[index]!;
    return isSameText(name, printed.name) && quantity === printed.quantity && total === printed.total;
  });
