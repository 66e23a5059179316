import type { Subscription } from '@/src/ledger/records';
import { aSubscription } from '@/testing/records';
import { nextDueAt } from './nextDueAt';
import { subscriptionFigures } from './summarizeSubscriptions';

const noon = (year: number, month: number, day: number) => new Date(year, month - 1, day, 12);

test.each([
  ['monthly', 1, [noon(2027, 1, 31), noon(2027, 2, 28), noon(2027, 3, 31), noon(2027, 4, 30)]],
  ['quarterly', 3, [noon(2027, 1, 31), noon(2027, 4, 30), noon(2027, 7, 31)]],
  ['yearly', 12, [noon(2028, 2, 29), noon(2029, 2, 28)]],
  ['custom', 5, [noon(2027, 9, 30), noon(2028, 2, 29), noon(2028, 7, 30)]],
  // The clocks of many countries change in this week.
  ['weekly', 1, [noon(2027, 3, 24), noon(2027, 3, 31), noon(2027, 4, 7)]],
] as const)('a %s cost comes round on its first day', (cadence, cycleMonths, dates) => {
  const cost = aSubscription({ cadence, cycleMonths, nextDueAt: dates[0].toISOString() });
  for (const [turn, date] of dates.entries()) {
    const before = dates[turn - 1] ?? noon(2020, 1, 1);
    // Until a day after it, a date is the next one.
    for (const now of [new Date(before).setDate(before.getDate() + 2), date.getTime() + 86_400_000]) {
      expect(nextDueAt(cost, now)).toBe(date.toISOString());
    }
  }
});

test('a paused cost stays where it stopped, and goes on from its first date', () => {
  const cost = aSubscription({
    nextDueAt: noon(2027, 1, 5).toISOString(),
    updatedAt: noon(2027, 3, 10).toISOString(),
    active: false,
  });
  const now = noon(2027, 9, 1).getTime();
  expect(nextDueAt(cost, now)).toBe(noon(2027, 4, 5).toISOString());
  expect(nextDueAt({ ...cost, active: true }, now)).toBe(noon(2027, 9, 5).toISOString());
});

test.each<[string, Partial<Subscription>]>([
  ['a cycle of nothing', { cycleMonths: 0 }],
  ['no cycle', { cycleMonths: undefined }],
  ['no date', { nextDueAt: null as never }],
  ['a date that is none', { nextDueAt: 'soon' }],
])('a damaged cost with %s loses its date, and nobody else theirs', (_, damage) => {
  const music = aSubscription({ title: 'music', nextDueAt: noon(2027, 3, 5).toISOString() });
  const damaged = aSubscription({ nextDueAt: noon(2026, 1, 31).toISOString(), ...damage });
  const { active, next } = subscriptionFigures([damaged, music], noon(2027, 3, 1).getTime());
  expect(active.map(({ nextDueAt }) => nextDueAt)).toEqual(['', music.nextDueAt]);
  expect(next?.title).toBe('music');
});
