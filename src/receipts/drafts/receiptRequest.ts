import { isAmount } from '@/src/ledger/money';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';

const maxTitleLength = 160;
const maxNoteLength = 2000;

const countCharacters = (text: string) => [...text].length;

/** Returns an error message for the user if the title or the note is too long. */
export function receiptRequestTextError(title: string, note: string): string | null {
  if (countCharacters(title.trim()) > maxTitleLength) return 'Nội dung giao dịch tối đa 160 ký tự.';
  if (countCharacters(note) > maxNoteLength) return 'Ghi chú giao dịch tối đa 2.000 ký tự.';
  return null;
}

/** Checks a transaction request that is stored with a receipt draft. Throws an error if it is invalid. */
export function parseReceiptRequest(value: unknown): Required<TransactionCreateRequest> {
  const request = (Array.isArray(value) ? {} : (value ?? {})) as {
    [Field in keyof TransactionCreateRequest]?: unknown;
  };
  const { title, amount, kind, accountId, categoryId = null, occurredAt, note = '' } = request;
  if (
    typeof title !== 'string' ||
    !title.trim() ||
    !isAmount(amount) ||
    (kind !== 'expense' && kind !== 'income') ||
    typeof accountId !== 'string' ||
    !accountId ||
    (categoryId !== null && typeof categoryId !== 'string') ||
    typeof occurredAt !== 'string' ||
    Number.isNaN(Date.parse(occurredAt)) ||
    typeof note !== 'string' ||
    receiptRequestTextError(title, note)
  ) {
    throw new Error('Invalid receipt request');
  }
  return { title, amount, kind, accountId, categoryId, occurredAt, note };
}
