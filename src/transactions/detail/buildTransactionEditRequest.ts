import type { TransactionUpdateRequest } from '@/src/ledger/writeRequests';

interface EditFormValues {
  title: string;
  /** The amount. It contains only digits. */
  amount: string;
  note: string;
  categoryId: string | null;
  /** The version number of the transaction before the edit. */
  expectedVersion: number;
}

/** Creates the request for editing a transaction. Throws an error if the amount is invalid. */
export function buildTransactionEditRequest(form: EditFormValues): TransactionUpdateRequest {
  const amount = /^\d+$/.test(form.amount) ? Number(form.amount) : 0;
  if (!(amount > 0 && Number.isSafeInteger(amount))) throw new Error('Invalid amount');
  const { categoryId, expectedVersion } = form;
  return { amount, categoryId, expectedVersion, note: form.note.trim(), title: form.title.trim() };
}
