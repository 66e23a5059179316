import { formatSubscriptionCycle } from './formatSubscriptionCycle';

test.each([
  ['weekly', 1, 'Thứ Bảy hằng tuần', 'Saturday every week'],
  ['monthly', 1, 'Ngày 28 hằng tháng', 'Day 28 every month'],
  ['quarterly', 3, 'Ngày 28, 3 tháng một lần', 'Day 28 every 3 months'],
  ['yearly', 12, 'Ngày 28/02 hằng năm', 'Feb 28 every year'],
] as const)('shows how often a subscription is paid: %s', (cadence, cycleMonths, vi, en) => {
  const subscription = { cadence, cycleMonths, nextDueAt: '2026-02-28T05:00:00.000Z' };
  expect([formatSubscriptionCycle(subscription, 'vi'), formatSubscriptionCycle(subscription, 'en')]).toEqual([
    vi,
    en,
  ]);
});
