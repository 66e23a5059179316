import type { TransactionUpdateRequest } from '@/src/ledger/writeRequests';

interface EditForm {
  title: string;
  /** Bare digits. */
  amount: string;
  note: string;
  categoryId: string | null;
  /** That of the transaction as it is shown. */
  expectedVersion: number;
}

/** Fails when the amount is none. */
export function buildTransactionEditRequest(form: EditForm): TransactionUpdateRequest {
  const amount = /^\d+$/.test(form.amount) ? Number(form.amount) : 0;
  if (!(amount > 0 && Number.isSafeInteger(amount))) throw new Error('Invalid amount');
  const { categoryId, expectedVersion } = form;
  return { amount, categoryId, expectedVersion, note: form.note.trim(), title: form.title.trim() };
}
