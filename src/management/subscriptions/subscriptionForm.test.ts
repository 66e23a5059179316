import { parseSubscriptionForm, type SubscriptionForm, type SubscriptionFormError } from './subscriptionForm';

const form = {
  title: 'Internet',
  amount: '250000',
  nextDueDate: '2027-01-05',
  cadence: 'quarterly',
  alertDays: '007',
  note: ` ${'a'.repeat(2000)} `,
  walletId: 'bank',
  categoryId: '',
};

test('creates a subscription from the text in the form', () => {
  expect(parseSubscriptionForm(form)).toEqual({
    value: {
      title: 'Internet',
      amount: 250_000,
      nextDueAt: new Date(2027, 0, 5, 12).toISOString(),
      cadence: 'quarterly',
      cycleMonths: 3,
      alertDays: 7,
      note: 'a'.repeat(2000),
      walletId: 'bank',
      categoryId: null,
    },
  });
});

test.each<[SubscriptionFormError, Partial<SubscriptionForm>[]]>([
  ['titleRequired', [{ title: '', alertDays: '' }]],
  ['invalidDate', [{ nextDueDate: '2027-02-30' }]],
  [
    'invalidAlertDays',
    ['', '366', '-1', '3.5', ' 3'].map((alertDays) => ({ alertDays, note: 'a'.repeat(2001) })),
  ],
  ['noteTooLong', [{ note: 'a'.repeat(2001), cadence: '' }]],
  ['invalidCadence', [{ cadence: '' }, { cadence: 'custom' }]],
])('rejects an invalid subscription: %s', (error, cases) => {
  for (const fields of cases) {
    expect([fields, parseSubscriptionForm({ ...form, ...fields })]).toEqual([fields, { error }]);
  }
});
