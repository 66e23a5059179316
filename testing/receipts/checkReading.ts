import { receiptCurrencyWarning } from '@/src/receipts/capture/currencyWarning';
import { normalizeReceiptLabel } from '@/src/receipts/parser/normalizeReceiptLabel';
import type { ReceiptDraft } from '@/src/receipts/parser/receiptTypes';
import type { ReceiptTruth } from './sampleReceipts';

export const fields = ['total', 'date', 'merchant', 'items'] as const;
export type Field = (typeof fields)[number];

/** "asked": it is wrong, but the app asks the person to check it. "unasked" is what must not happen. */
export type Verdict = 'right' | 'asked' | 'unasked';

/** What is printed on a receipt that the photo shows only half of, nobody can read. */
export function judge(draft: ReceiptDraft, truth: ReceiptTruth, isCut = false): Record<Field, Verdict> {
  const { amount, date, merchant, lineItems, needsReview } = draft;
  const sum = lineItems.reduce((all, { total }) => all + total, 0);
  const verdict = (isRight: boolean, isAsked: boolean): Verdict =>
    isRight ? 'right' : needsReview || isAsked ? 'asked' : 'unasked';
  // The app takes no total as long as it believes in another currency: all has to be typed by hand.
  const isBlocked = receiptCurrencyWarning(draft.rawText) !== null;
  return {
    total: verdict(!isBlocked && (amount === truth.total || (isCut && amount === null)), isBlocked),
    // The review says when there is no date, no item, or another sum than the total.
    date: verdict(date?.slice(0, 10) === truth.date, date === null),
    merchant: verdict(isSameText(merchant ?? '', truth.merchant), false),
    items: verdict(isCut || isSameList(draft, truth), sum !== amount),
  };
}

/** Tills drop accents, and nobody minds a comma that is read as a dot. */
const isSameText = (read: string, printed: string) => plain(read) === plain(printed);

const plain = (text: string) => normalizeReceiptLabel(text).replace(/[^a-z\d]/g, '');

const isSameList = ({ lineItems }: ReceiptDraft, { items }: ReceiptTruth) =>
  lineItems.length === items.length &&
  lineItems.every(({ name, quantity, total }, n) => {
    const printed = items[n]!;
    return isSameText(name, printed.name) && quantity === printed.quantity && total === printed.total;
  });
