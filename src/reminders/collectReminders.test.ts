import { aBill, aBudget, aSubscription, aTransaction } from '@/testing/records';
import { collectReminders, type ReminderKeepsake, type ReminderSources } from './collectReminders';
import { dueText, reminderSections } from './reminderSections';

/** On the phone's own clock, wherever the test runs. */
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
const cost = (day: number, fields: Parameters<typeof aSubscription>[0] = {}) => ({
  subscriptions: [aSubscription({ nextDueAt: march(day).toISOString(), ...fields })],
});
const keepsake = (fields: Partial<ReminderKeepsake>) => ({
  keepsakes: [{ id: 'bag', title: 'Balo', returnUntil: null, warrantyUntil: null, ...fields }],
});

test.each<[string, Partial<ReminderSources>, (Date | null)[]]>([
  ['a bill rings at nine the day before', bill(due(12)), [march(11, 9)]],
  ['a bill on a bare day', bill({ dueAt: '2026-03-12' }), [march(11, 9)]],
  ['a late bill that can still be paid', bill({ ...due(9, 11), status: 'overdue' }), [null]],
  ['a bill that is more than a day late', bill(due(9, 9)), []],
  ['a paid bill', bill({ ...due(12), status: 'paid' }), []],
  ['a bill that an entry has paid', bill({ ...due(12), paidTransactionId: 'entry' }), []],
  ['an archived bill', bill({ ...due(12), deletedAt: now.toISOString() }), []],
  ['a day that no calendar has', bill({ dueAt: '2026-04-31' }), []],
  ['a cost on its very day', cost(12, { alertDays: 0 }), [march(12, 9)]],
  ['a cost, across the end of a month', cost(41, { alertDays: 30 }), [march(11, 9)]],
  ['a paused cost', cost(12, { active: false }), []],
  [
    'both ends of a keepsake',
    keepsake({ returnUntil: '2026-03-12', warrantyUntil: '2026-03-20' }),
    [march(13, 9), march(11, 9)],
  ],
  ['a return that ends today', keepsake({ returnUntil: '2026-03-10' }), [null]],
  ['a return that ended yesterday', keepsake({ returnUntil: '2026-03-09' }), []],
])('%s', (_, sources, rings) => {
  expect(collect(sources).map(({ notifyAt }) => notifyAt && new Date(notifyAt))).toEqual(rings);
});

test('a pocket warns from its threshold on, by the limit of the month', () => {
  const food = aBudget({ id: 'food', name: 'Ăn uống', defaultLimit: 1_000_000, alertPercent: 80 });
  const warned = (amount: number, limit?: number, fields = {}) =>
    collect({
      budgets: [{ ...food, ...fields }],
      transactions: [aTransaction({ amount, categoryId: food.categoryId, occurredAt: now.toISOString() })],
      periodLimits: new Map(limit === undefined ? [] : [['food', limit]]),
    }).map(({ id, label, notifyAt }) => [id, label, notifyAt]);
  const warning = [['budget:food:2026-03', 'Ăn uống đã chạm ngưỡng cảnh báo', null]];
  expect(warned(799_999)).toEqual([]);
  expect(warned(800_000)).toEqual(warning);
  expect(warned(800_000, 2_000_000)).toEqual([]);
  expect(warned(1_600_000, 2_000_000)).toEqual(warning);
  // Its limit was moved away.
  expect(warned(1, 0)).toEqual(warning);
  expect(warned(800_000, undefined, { active: false })).toEqual([]);
});

test('the screen shows what is due within a week or has rung, and says when', () => {
  const reminders = collect({
    bills: [aBill({ title: 'Nước', ...due(9, 20) }), aBill({ title: 'Điện', ...due(16) }), aBill(due(20))],
    subscriptions: [aSubscription({ ...cost(50).subscriptions[0], alertDays: 60 })],
    ...keepsake({ returnUntil: '2026-03-10' }),
  });
  const { today, earlier } = reminderSections(reminders, now.getTime());
  const shown = (items: typeof today) =>
    items.map(({ label, dueAt }) => `${dueText(dueAt, now.getTime(), 'en')} ${label.split(' ')[0]}`);
  expect(shown(today)).toEqual(['Apr 19 Nghe', 'Mar 16 Điện', 'Mar 10 Balo']);
  expect(shown(earlier)).toEqual(['Mar 9 Nước']);
  expect(dueText(march(10, 18).toISOString(), now.getTime(), 'vi')).toBe('18:00');
});
