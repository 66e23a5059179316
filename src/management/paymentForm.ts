import { isAmount, readBalance } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { addDays, dayAt } from '@/src/ledger/timeZoneDays';
import type { BillCreateRequest } from '@/src/ledger/writeRequests';

/** A payment as it is being typed. */
export interface PaymentForm {
  title: string;
  /** In bare digits. */
  amount: string;
  /** A day "YYYY-MM-DD". */
  dueDate: string;
}

export type PaymentFormValue = BillCreateRequest;

/** Each screen has a sentence of its own for it. */
export type PaymentFormError = 'titleRequired' | 'titleTooLong' | 'invalidAmount' | 'invalidDate';

/** The payment, or the first thing that is wrong with it. It falls due at noon, on the phone's own clock. */
export function parsePaymentForm(
  form: PaymentForm,
): { value: PaymentFormValue } | { error: PaymentFormError } {
  const title = form.title.trim();
  if (!title) return { error: 'titleRequired' };
  if (title.length > 160) return { error: 'titleTooLong' };
  const amount = parsePaymentAmount(form.amount);
  if (amount === null) return { error: 'invalidAmount' };
  if (!isDay(form.dueDate)) return { error: 'invalidDate' };
  return { value: { title, amount, dueAt: new Date(`${form.dueDate}T12:00:00`).toISOString() } };
}

/** The amount in bare digits; null when it is none that can be paid. */
export function parsePaymentAmount(text: string): number | null {
  const amount = readBalance(text);
  return isAmount(amount) ? amount : null;
}

/** The day of a stored instant, as a date field holds it; empty for an instant that can't be read. */
export const paymentDateInput = (instant: string | number | Date): string => dayAt(instant);

/** What a new form starts with: a week from now. */
export const initialPaymentDueDate = (now = new Date()): string => addDays(dayAt(now), 7);

export {
  initialPaymentDueDate as initialBillDueDate,
  parsePaymentForm as parseBillForm,
  paymentDateInput as billDateInput,
};
