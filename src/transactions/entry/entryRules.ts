import { localCalendarDay } from '@/src/i18n/format';
import { isAmount } from '@/src/ledger/money';
import type { Transaction } from '@/src/ledger/records';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { receiptRequestTextError } from '@/src/receipts/drafts/receiptRequest';

export type EntryKind = TransactionCreateRequest['kind'];

/** What somebody typed. */
export interface EntryTexts {
  title: string;
  /** Bare digits. */
  amount: string;
  note: string;
}

export const amountOutOfRange = 'Số tiền phải là số nguyên từ 1 đến 9.000.000.000.000 VND.';

export const amountOf = (text: string): number => (/^\d+$/.test(text) ? Number(text) : Number.NaN);

/** The first thing that keeps an entry from being saved, as a sentence; null when all is well. */
export function entryProblem({ title, amount, note }: EntryTexts): string | null {
  if (!title.trim()) return 'Hãy nhập nội dung giao dịch.';
  const tooLong = receiptRequestTextError(title.trim(), note.trim());
  if (tooLong) return tooLong;
  if (isAmount(amountOf(amount))) return null;
  return amountOutOfRange;
}

/** The first listed transaction of a day that looks like the entry. The day is the phone's own. */
export function recordedThatDay(
  transactions: Transaction[],
  kind: EntryKind,
  amount: number,
  date: Date,
): Transaction | undefined {
  if (!(amount > 0 && Number.isSafeInteger(amount))) return undefined;
  const day = localCalendarDay(date);
  return transactions.find(
    (transaction) =>
      transaction.amount === amount &&
      transaction.kind === kind &&
      localCalendarDay(new Date(transaction.occurredAt)) === day,
  );
}
