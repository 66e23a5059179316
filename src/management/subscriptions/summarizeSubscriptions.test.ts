import { aSubscription } from '@/testing/records';
import { summarizeSubscriptions } from './summarizeSubscriptions';

const now = Date.parse('2026-03-01T00:00:00.000Z');

test('adds up the monthly costs of all active subscriptions', () => {
  const { active, paused, ...figures } = summarizeSubscriptions(
    [
      aSubscription({ cadence: 'weekly', amount: 50_000 }),
      aSubscription({ amount: 1_000_000, active: false }),
      aSubscription({ amount: 100_000 }),
      aSubscription({ cadence: 'quarterly', amount: 300_000 }),
      aSubscription({ cadence: 'yearly', amount: 1_200_000 }),
      aSubscription({ cadence: 'custom', cycleMonths: 6, amount: 600_000 }),
      aSubscription({ deletedAt: '2026-02-01T00:00:00.000Z' }),
    ],
    now,
  );
  expect([active.length, paused.length]).toEqual([5, 1]);
  expect(figures).toMatchObject({ monthlyTotal: 600_000, monthlyCosts: [200_000, 100_000, 300_000] });
});

test.each([
  ['yearly', 6, 1, 1],
  ['yearly', 5, 0, 1],
  ['yearly', 100_006, 8_334, 8_334],
  ['quarterly', 200_000, 66_667, 66_667],
] as const)('calculates the monthly cost of a subscription: %s', (cadence, amount, monthly, weight) => {
  const { monthlyTotal, monthlyCosts } = summarizeSubscriptions([aSubscription({ cadence, amount })], now);
  expect([monthlyTotal, monthlyCosts]).toEqual([monthly, [weight]]);
});

test('finds the subscription that is due next', () => {
  const subscriptions = [
    aSubscription({ title: 'rent', nextDueAt: '2026-01-20T05:00:00.000Z' }),
    aSubscription({ title: 'music', nextDueAt: '2026-03-05T05:00:00.000Z' }),
    aSubscription({ title: 'paused', nextDueAt: '2026-03-02T05:00:00.000Z', active: false }),
  ];
  expect(summarizeSubscriptions(subscriptions, now).nextDueSubscription?.title).toBe('music');
  expect(
    summarizeSubscriptions(subscriptions, Date.parse('2026-03-10T00:00:00.000Z')).nextDueSubscription?.title,
  ).toBe('rent');
  expect(summarizeSubscriptions([], now).nextDueSubscription).toBeUndefined();
});
