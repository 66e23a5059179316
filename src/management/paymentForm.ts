import { isAmount, parseBalance } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { addDays, getDayAt } from '@/src/ledger/timeZoneDays';
import type { BillCreateRequest } from '@/src/ledger/writeRequests';

/** The texts that the user enters for a bill or a subscription. */
export interface PaymentForm {
  title: string;
  /** Only digits. */
  amount: string;
  /** "YYYY-MM-DD". */
  dueDate: string;
}

export type PaymentFormValue = BillCreateRequest;

/** The translation keys of the error messages. */
export type PaymentFormError = 'titleRequired' | 'titleTooLong' | 'invalidAmount' | 'invalidDate';

/** Checks the form. Returns the payment, or the first error. */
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

/** Returns null if the text isn't a valid amount. */
export function parsePaymentAmount(text: string): number | null {
  const amount = parseBalance(text);
  return isAmount(amount) ? amount : null;
}

/** Converts a time to a date such as "2026-03-31". */
export const paymentDateInput = (instant: string | number | Date): string => getDayAt(instant);

/** The due date of a new payment is one week from now. */
export const initialPaymentDueDate = (now = new Date()): string => addDays(getDayAt(now), 7);

export {
  initialPaymentDueDate as initialBillDueDate,
  parsePaymentForm as parseBillForm,
  paymentDateInput as billDateInput,
};
