import { receiptCurrencyWarning } from '@/src/receipts/capture/currencyWarning';
import { normalizeReceiptLabel } from '@/src/receipts/parser/normalizeReceiptLabel';
import type { ReceiptDraft } from '@/src/receipts/parser/receiptTypes';
import type { ExpectedReading } from './sampleReceipts';

export const checkedFields = ['total', 'date', 'merchant', 'items'] as const;
export type CheckedField = (typeof checkedFields)[number];

/** A wrong value is "flagged" if the app asks the user to check it. If not, it is "unnoticed". */
export type FieldResult = 'correct' | 'flagged' | 'unnoticed';

/** Compares the values that the app has read from a receipt with the expected values. */
export function checkReading(
  draft: ReceiptDraft,
  expected: ExpectedReading,
  isTotalCutOff = false,
): Record<CheckedField, FieldResult> {
  const { amount, date, merchant, lineItems, needsReview } = draft;
  const itemTotal = lineItems.reduce((partialSum, { total }) => partialSum + total, 0);
  const getFieldResult = (isCorrect: boolean, isFlagged: boolean): FieldResult =>
    isCorrect ? 'correct' : needsReview || isFlagged ? 'flagged' : 'unnoticed';
  // The app doesn't use the total if it warns about the currency of the receipt.
  const hasCurrencyWarning = receiptCurrencyWarning(draft.rawText) !== null;
  return {
    total: getFieldResult(
      !hasCurrencyWarning && (amount === expected.total || (isTotalCutOff && amount === null)),
      hasCurrencyWarning,
    ),
    // The app always warns about a missing date, and about items that don't match the total.
    date: getFieldResult(date?.slice(0, 10) === expected.date, date === null),
    merchant: getFieldResult(isSameText(merchant ?? '', expected.merchant), false),
    items: getFieldResult(isTotalCutOff || haveSameItems(draft, expected), itemTotal !== amount),
  };
}

/** Ignores accents and punctuation, because many receipts are printed without accents. */
const isSameText = (read: string, printed: string) => normalizeText(read) === normalizeText(printed);

const normalizeText = (text: string) => normalizeReceiptLabel(text).replace(/[^a-z\d]/g, '');

const haveSameItems = ({ lineItems }: ReceiptDraft, { items }: ExpectedReading) =>
  lineItems.length === items.length &&
  lineItems.every(({ name, quantity, total }, index) => {
    const expectedItem = items[index]!;
    return (
      isSameText(name, expectedItem.name) &&
      quantity === expectedItem.quantity &&
      total === expectedItem.total
    );
  });
