import { aBill, aSubscription } from '@/testing/records';
import { droppedPayments } from './lostPaymentDetails';

test('what looks alike is told apart by what the person has paid since, and by the cycle', () => {
  const now = {
    bills: [aBill(), aBill({ status: 'paid' })],
    subscriptions: [
      aSubscription({ cadence: 'custom', cycleMonths: 12 }),
      aSubscription({ cadence: 'monthly', cycleMonths: 1 }),
    ],
  };
  const before = {
    bills: [aBill({ status: 'paid' }), aBill()],
    subscriptions: [
      aSubscription({ cadence: 'weekly', cycleMonths: 1 }),
      aSubscription({ cadence: 'yearly', cycleMonths: 12 }),
    ],
  };
  const { bills, subscriptions } = droppedPayments(now, before);
  expect(bills).toEqual([]);
  expect(subscriptions.map(({ cadence, cycleMonths }) => [cadence, cycleMonths])).toEqual([
    ['yearly', 12],
    ['weekly', 1],
  ]);
});
