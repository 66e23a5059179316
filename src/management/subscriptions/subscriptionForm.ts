import type { SubscriptionCreateRequest } from '@/src/ledger/writeRequests';
import { type PaymentForm, type PaymentFormError, parsePaymentForm } from '../paymentForm';

/** A recurring cost as it is being typed. */
export interface SubscriptionForm extends Omit<PaymentForm, 'dueDate'> {
  nextDueDate: string;
  cadence: string;
  alertDays: string;
  note: string;
  /** Empty where none was chosen, as is the category's. */
  walletId: string;
  categoryId: string;
}

export type SubscriptionRequest = Required<SubscriptionCreateRequest>;

export type SubscriptionFormError = PaymentFormError | 'invalidAlertDays' | 'noteTooLong' | 'invalidCadence';

const cycleMonths: Record<SubscriptionRequest['cadence'], number> = {
  // The field knows nothing shorter than a month.
  weekly: 1,
  monthly: 1,
  quarterly: 3,
  yearly: 12,
};

/** In the order in which they are offered. */
export const subscriptionFormCadences = Object.keys(cycleMonths) as SubscriptionRequest['cadence'][];

/** The recurring cost, or the first thing that is wrong with it. */
export function parseSubscriptionForm(
  form: SubscriptionForm,
): { value: SubscriptionRequest } | { error: SubscriptionFormError } {
  const payment = parsePaymentForm({ ...form, dueDate: form.nextDueDate });
  if ('error' in payment) return payment;
  const { title, amount, dueAt } = payment.value;
  const alertDays = /^\d+$/.test(form.alertDays) ? Number(form.alertDays) : Number.NaN;
  if (!(alertDays <= 365)) return { error: 'invalidAlertDays' };
  const note = form.note.trim();
  if (note.length > 2000) return { error: 'noteTooLong' };
  const cadence = subscriptionFormCadences.find((offered) => offered === form.cadence);
  if (!cadence) return { error: 'invalidCadence' };
  return {
    value: {
      title,
      amount,
      nextDueAt: dueAt,
      cadence,
      cycleMonths: cycleMonths[cadence],
      alertDays,
      note,
      walletId: form.walletId || null,
      categoryId: form.categoryId || null,
    },
  };
}
