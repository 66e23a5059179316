import { EditRefusal } from '@/src/ledger/editRefusal';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import { refunded } from '@/src/ledger/refunds';

/** An edit must leave the splits and the refunds of a transaction true. */
export function checkEditedTransaction(
  { splits, transactions }: Pick<GuestFinance, 'splits' | 'transactions'>,
  edited: Transaction,
): void {
  const before = transactions.find(({ id }) => id === edited.id);
  checkEditedParts(splits[edited.id] ?? [], edited, before);
  if (refunded(edited.id, transactions) > edited.amount) {
    throw new EditRefusal('Số tiền không thể nhỏ hơn phần đã được hoàn.');
  }
}

export function checkEditedParts(parts: TransactionSplit[], edited: Transaction, before?: Transaction): void {
  const reason = whatPartsForbid(parts, edited, before);
  if (reason) throw new EditRefusal(reason);
}

/** Why an entry that has these parts can't be edited so; null if it can. */
export function whatPartsForbid(
  parts: TransactionSplit[],
  edited: Transaction,
  before?: Transaction,
): string | null {
  if (!addUp(edited, parts)) {
    return 'Khoản này đã chia theo danh mục. Hãy bỏ phân bổ trước khi đổi số tiền.';
  }
  // Pockets count the parts, which would stay behind. An entry without a category moves nowhere when it gets one.
  const isMoved = before?.categoryId && before.categoryId !== edited.categoryId;
  if (parts.length === 0 || !isMoved) return null;
  return 'Khoản này đã chia theo danh mục. Hãy bỏ phân bổ trước khi đổi danh mục.';
}

export const addUp = ({ amount }: Transaction, splits: TransactionSplit[]): boolean =>
  splits.length === 0 || splits.reduce((sum, split) => sum + split.amount, 0) === amount;
