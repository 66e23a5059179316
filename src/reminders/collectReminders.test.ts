import { aBill, aBudget, aSubscription, aTransaction } from '@/testing/records';
import { collectReminders, type ReminderKeepsake, type ReminderSources } from './collectReminders';
import { formatReminderDate, getReminderSections } from './reminderSections';

/** Returns a time in March 2026, in the device's time zone. */
const march = (day: number, hour = 12) => new Date(2026, 2, day, hour);
const now = march(10, 10);
beforeAll(() => jest.useFakeTimers({ now }));
afterAll(() => jest.useRealTimers());

const collect = (sources: Partial<ReminderSources>) =>
  collectReminders(
    { bills: [], subscriptions: [], keepsakes: [], budgets: [], transactions: [], ...sources },
    'vi',
    now,
  );
const due = (day: number, hour?: number) => ({ dueAt: march(day, hour).toISOString() });
const bill = (...fields: Parameters<typeof aBill>) => ({ bills: [aBill(...fields)] });
const subscription = (day: number, fields: Parameters<typeof aSubscription>[0] = {}) => ({
  subscriptions: [aSubscription({ nextDueAt: march(day).toISOString(), ...fields })],
});
const keepsake = (fields: Partial<ReminderKeepsake>) => ({
  keepsakes: [{ id: 'bag', title: 'Balo', returnUntil: null, warrantyUntil: null, ...fields }],
});

test.each<[string, Partial<ReminderSources>, (Date | null)[]]>([
  ['bill due tomorrow or later', bill(due(12)), [march(11, 9)]],
  ['bill without a due time', bill({ dueAt: '2026-03-12' }), [march(11, 9)]],
  ['bill less than a day late', bill({ ...due(9, 11), status: 'overdue' }), [null]],
  ['bill more than a day late', bill(due(9, 9)), []],
  ['paid bill', bill({ ...due(12), status: 'paid' }), []],
  ['bill paid with a transaction', bill({ ...due(12), paidTransactionId: 'entry' }), []],
  ['archived bill', bill({ ...due(12), deletedAt: now.toISOString() }), []],
  ["due date that doesn't exist", bill({ dueAt: '2026-04-31' }), []],
  ['subscription', subscription(12, { alertDays: 0 }), [march(12, 9)]],
  ['subscription with an early reminder', subscription(41, { alertDays: 30 }), [march(11, 9)]],
  ['paused subscription', subscription(12, { active: false }), []],
  [
    'keepsake with two deadlines',
    keepsake({ returnUntil: '2026-03-12', warrantyUntil: '2026-03-20' }),
    [march(13, 9), march(11, 9)],
  ],
  ['last day to return a keepsake', keepsake({ returnUntil: '2026-03-10' }), [null]],
  ['too late to return a keepsake', keepsake({ returnUntil: '2026-03-09' }), []],
])('decides whether a reminder is needed: %s', (_, sources, expectedTimes) => {
  expect(collect(sources).map(({ notifyAt }) => notifyAt && new Date(notifyAt))).toEqual(expectedTimes);
});

test('warns the user when a budget is almost spent', () => {
  const food = aBudget({ id: 'food', name: 'Ăn uống', defaultLimit: 1_000_000, alertPercent: 80 });
  const warningsFor = (amount: number, limit?: number, fields = {}) =>
    collect({
      budgets: [{ ...food, ...fields }],
      transactions: [aTransaction({ amount, categoryId: food.categoryId, occurredAt: now.toISOString() })],
      periodLimits: new Map(limit === undefined ? [] : [['food', limit]]),
    }).map(({ id, label, notifyAt }) => [id, label, notifyAt]);
  const expectedWarning = [['budget:food:2026-03', 'Ăn uống đã chạm ngưỡng cảnh báo', null]];
  expect(warningsFor(799_999)).toEqual([]);
  expect(warningsFor(800_000)).toEqual(expectedWarning);
  expect(warningsFor(800_000, 2_000_000)).toEqual([]);
  expect(warningsFor(1_600_000, 2_000_000)).toEqual(expectedWarning);
  // If the limit is 0, any spending causes a warning.
  expect(warningsFor(1, 0)).toEqual(expectedWarning);
  expect(warningsFor(800_000, undefined, { active: false })).toEqual([]);
});

test('divides reminders into "today" and "earlier"', () => {
  const reminders = collect({
    bills: [aBill({ title: 'Nước', ...due(9, 20) }), aBill({ title: 'Điện', ...due(16) }), aBill(due(20))],
    subscriptions: [aSubscription({ ...subscription(50).subscriptions[0], alertDays: 60 })],
    ...keepsake({ returnUntil: '2026-03-10' }),
  });
  const { today, earlier } = getReminderSections(reminders, now.getTime());
  const shown = (items: typeof today) =>
    items.map(
      ({ label, dueAt }) => `${formatReminderDate(dueAt, now.getTime(), 'en')} ${label.split(' ')[0]}`,
    );
  expect(shown(today)).toEqual(['Apr 19 Nghe', 'Mar 16 Điện', 'Mar 10 Balo']);
  expect(shown(earlier)).toEqual(['Mar 9 Nước']);
  expect(formatReminderDate(march(10, 18).toISOString(), now.getTime(), 'vi')).toBe('18:00');
});
