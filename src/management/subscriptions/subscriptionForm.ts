import type { SubscriptionCreateRequest } from '@/src/ledger/writeRequests';
import { type PaymentForm, type PaymentFormError, parsePaymentForm } from '../paymentForm';

/** The texts that the user enters for a new subscription. */
export interface SubscriptionForm extends Omit<PaymentForm, 'dueDate'> {
  nextDueDate: string;
  cadence: string;
  alertDays: string;
  note: string;
  /** Empty if no wallet is selected. */
  walletId: string;
  categoryId: string;
}

export type SubscriptionRequest = Required<SubscriptionCreateRequest>;

export type SubscriptionFormError = PaymentFormError | 'invalidAlertDays' | 'noteTooLong' | 'invalidCadence';

const cycleMonthsByCadence: Record<SubscriptionRequest['cadence'], number> = {
  // `cycleMonths` must be at least 1, even for weekly subscriptions.
  weekly: 1,
  monthly: 1,
  quarterly: 3,
  yearly: 12,
};

/** The payment cycles that the user can select. */
export const subscriptionFormCadences = Object.keys(cycleMonthsByCadence) as SubscriptionRequest['cadence'][];

/** Checks the form. Returns the subscription, or the first error. */
export function parseSubscriptionForm(
  form: SubscriptionForm,
): { value: SubscriptionRequest } | { error: SubscriptionFormError } {
  const parsedPayment = parsePaymentForm({ ...form, dueDate: form.nextDueDate });
  if ('error' in parsedPayment) return parsedPayment;
  const { title, amount, dueAt } = parsedPayment.value;
  const alertDays = /^\d+$/.test(form.alertDays) ? Number(form.alertDays) : Number.NaN;
  if (!(alertDays <= 365)) return { error: 'invalidAlertDays' };
  const note = form.note.trim();
  if (note.length > 2000) return { error: 'noteTooLong' };
  const cadence = subscriptionFormCadences.find((option) => option === form.cadence);
  if (!cadence) return { error: 'invalidCadence' };
  return {
    value: {
      title,
      amount,
      nextDueAt: dueAt,
      cadence,
      cycleMonths: cycleMonthsByCadence[cadence],
      alertDays,
      note,
      walletId: form.walletId || null,
      categoryId: form.categoryId || null,
    },
  };
}
