import { aBill, aSubscription } from '@/testing/records';
import { findLostPaymentDetails } from './lostPaymentDetails';

test("doesn't confuse similar bills during a restore", () => {
  const current = {
    bills: [aBill(), aBill({ status: 'paid' })],
    subscriptions: [
      aSubscription({ cadence: 'custom', cycleMonths: 12 }),
      aSubscription({ cadence: 'monthly', cycleMonths: 1 }),
    ],
  };
  const previous = {
    bills: [aBill({ status: 'paid' }), aBill()],
    subscriptions: [
      aSubscription({ cadence: 'weekly', cycleMonths: 1 }),
      aSubscription({ cadence: 'yearly', cycleMonths: 12 }),
    ],
  };
  const { bills, subscriptions } = findLostPaymentDetails(current, previous);
  expect(bills).toEqual([]);
  expect(subscriptions.map(({ cadence, cycleMonths }) => [cadence, cycleMonths])).toEqual([
    ['yearly', 12],
    ['weekly', 1],
  ]);
});
