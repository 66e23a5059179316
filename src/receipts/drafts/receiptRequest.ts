import { isAmount } from '@/src/ledger/money';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';

const longestTitle = 160;
const longestNote = 2000;

const lengthOf = (text: string) => [...text].length;

/** What is wrong with the texts of a receipt's transaction, in words for the person who typed them. */
export function receiptRequestTextError(title: string, note: string): string | null {
  if (lengthOf(title.trim()) > longestTitle) return 'Nội dung giao dịch tối đa 160 ký tự.';
  if (lengthOf(note) > longestNote) return 'Ghi chú giao dịch tối đa 2.000 ký tự.';
  return null;
}

/** The request as it is kept with a draft: always the same seven fields, in the same order. */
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
