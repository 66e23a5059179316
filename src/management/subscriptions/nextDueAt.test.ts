import type { Subscription } from '@/src/ledger/records';
import { aSubscription } from '@/testing/records';
import { nextDueAt } from './nextDueAt';
import { summarizeSubscriptions } from './summarizeSubscriptions';

const noonOf = (year: number, month: number, day: number) => new Date(year, month - 1, day, 12);

test.each([
  ['monthly', 1, [noonOf(2027, 1, 31), noonOf(2027, 2, 28), noonOf(2027, 3, 31), noonOf(2027, 4, 30)]],
  ['quarterly', 3, [noonOf(2027, 1, 31), noonOf(2027, 4, 30), noonOf(2027, 7, 31)]],
  ['yearly', 12, [noonOf(2028, 2, 29), noonOf(2029, 2, 28)]],
  ['custom', 5, [noonOf(2027, 9, 30), noonOf(2028, 2, 29), noonOf(2028, 7, 30)]],
  // In many countries, daylight saving time starts in this week.
  ['weekly', 1, [noonOf(2027, 3, 24), noonOf(2027, 3, 31), noonOf(2027, 4, 7)]],
] as const)('calculates the next due date of a subscription: %s', (cadence, cycleMonths, dates) => {
  const subscription = aSubscription({ cadence, cycleMonths, nextDueAt: dates[0].toISOString() });
  for (const [index, date] of dates.entries()) {
    const previousDate = dates[index - 1] ?? noonOf(2020, 1, 1);
    // A subscription stays due for one day.
    for (const now of [
      new Date(previousDate).setDate(previousDate.getDate() + 2),
      date.getTime() + 86_400_000,
    ]) {
      expect(nextDueAt(subscription, now)).toBe(date.toISOString());
    }
  }
});

test('keeps the due date of a paused subscription', () => {
  const subscription = aSubscription({
    nextDueAt: noonOf(2027, 1, 5).toISOString(),
    updatedAt: noonOf(2027, 3, 10).toISOString(),
    active: false,
  });
  const now = noonOf(2027, 9, 1).getTime();
  expect(nextDueAt(subscription, now)).toBe(noonOf(2027, 4, 5).toISOString());
  expect(nextDueAt({ ...subscription, active: true }, now)).toBe(noonOf(2027, 9, 5).toISOString());
});

test.each<[string, Partial<Subscription>]>([
  ['a cycle of 0 months', { cycleMonths: 0 }],
  ['no cycle', { cycleMonths: undefined }],
  ['no date', { nextDueAt: null as never }],
  ['an invalid date', { nextDueAt: 'soon' }],
])('returns no due date for an invalid subscription: %s', (_, invalidFields) => {
  const music = aSubscription({ title: 'music', nextDueAt: noonOf(2027, 3, 5).toISOString() });
  const damaged = aSubscription({ nextDueAt: noonOf(2026, 1, 31).toISOString(), ...invalidFields });
  const { active, nextDueSubscription } = summarizeSubscriptions(
    [damaged, music],
    noonOf(2027, 3, 1).getTime(),
  );
  expect(active.map(({ nextDueAt }) => nextDueAt)).toEqual(['', music.nextDueAt]);
  expect(nextDueSubscription?.title).toBe('music');
});
