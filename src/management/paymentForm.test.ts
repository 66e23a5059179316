import { MAX_MONEY } from '@/src/ledger/money';
import {
  initialPaymentDueDate,
  type PaymentForm,
  type PaymentFormError,
  parsePaymentForm,
  paymentDateInput,
} from './paymentForm';

const form = { title: ' Tiền điện\n', amount: '0450000', dueDate: '2028-02-29' };

test('sets the due time of a payment to noon', () => {
  const dueAt = new Date(2028, 1, 29, 12).toISOString();
  expect(parsePaymentForm(form)).toEqual({ value: { title: 'Tiền điện', amount: 450_000, dueAt } });
  expect(paymentDateInput(dueAt)).toBe('2028-02-29');
  expect(paymentDateInput('soon')).toBe('');
});

test.each<[PaymentFormError, Partial<PaymentForm>[]]>([
  ['titleRequired', [{ title: ' \n', amount: '', dueDate: '' }]],
  // In JavaScript, this emoji has a length of 2.
  ['titleTooLong', [{ title: 'a'.repeat(161), amount: '' }, { title: '🏠'.repeat(81) }]],
  [
    'invalidAmount',
    ['', '000', '-5', '1.000', '1 000', String(MAX_MONEY + 1), '12345678901234567890'].map((amount) => ({
      amount,
      dueDate: '',
    })),
  ],
  [
    'invalidDate',
    ['', '2027-02-29', '2027-02-30', '2027-13-01', '2027-00-10', '2027-1-05', '24/12/2027'].map(
      (dueDate) => ({ dueDate }),
    ),
  ],
])('rejects an invalid payment: %s', (error, cases) => {
  for (const fields of cases) {
    expect([fields, parsePaymentForm({ ...form, ...fields })]).toEqual([fields, { error }]);
  }
});

test('accepts a payment with a long title', () => {
  const parsed = parsePaymentForm({ ...form, title: ` ${'a'.repeat(160)} `, amount: String(MAX_MONEY) });
  expect(parsed).toMatchObject({ value: { amount: MAX_MONEY } });
});

test.each([
  [new Date(2026, 11, 27, 23, 59), '2027-01-03'],
  [new Date(2028, 1, 25), '2028-03-03'],
])('suggests a due date for a new payment: %s', (now, day) => {
  expect(initialPaymentDueDate(now)).toBe(day);
});
