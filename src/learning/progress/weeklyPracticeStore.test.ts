import { anOwnerStorage } from '@/testing/ownerStorage';
import { completeWeeklyPractice } from './weeklyPractice';
import { createWeeklyPracticeStore } from './weeklyPracticeStore';

const weeks = Array.from({ length: 1001 }, (_, week) =>
  new Date(Date.UTC(2026, 0, 5 + 7 * week)).toISOString().slice(0, 10),
);
const [first = '', second = '', third = '', fourth = ''] = weeks;
const aWeek = (weekStart = first, skipped = false, owner = 'lan') => ({
  owner,
  weekStart,
  action: 'review-records',
  skipped,
  xp: skipped ? 0 : 10,
});
const aStore = (...events: object[]) => {
  const { storage, stored } = anOwnerStorage(events.length ? { lan: { schemaVersion: 1, events } } : {});
  return { store: createWeeklyPracticeStore(storage), stored };
};

test('lets the user complete a skipped practice week', async () => {
  const { store } = aStore();
  expect(await store.load('lan')).toEqual([]);
  await store.record('lan', first, true);
  await store.record('lan', second, false);
  expect(await store.record('lan', first, false)).toEqual([aWeek(first), aWeek(second)]);
  const listener = jest.fn();
  store.subscribe('lan', listener);
  expect(await store.record('lan', second, true)).toEqual([aWeek(first), aWeek(second)]);
  expect(listener).toHaveBeenCalledTimes(1);
});

test.each([
  ['the week starts on a Tuesday', { weekStart: '2026-01-06' }, 'Invalid weekly practice'],
  ["the start day doesn't exist", { weekStart: '2026-02-30' }, 'Invalid review day'],
  ['the user is invalid', { owner: 'lan/minh' }, 'Invalid weekly practice'],
  ['the action is unknown', { action: 'shopping' as never }, 'Invalid weekly practice'],
])('rejects an invalid practice week: %s', (_, fields, errorMessage) => {
  const week = { owner: 'lan', weekStart: first, action: 'review-records' as const, ...fields };
  expect(() => completeWeeklyPractice([], week, false)).toThrow(errorMessage);
});

test.each([
  ['a repeated week', [aWeek(), aWeek()]],
  ['a week of another user', [aWeek(first, false, 'minh')]],
  ['too many points', [{ ...aWeek(), xp: 20 }]],
])("doesn't overwrite damaged practice weeks: %s", async (_, events) => {
  const { store, stored } = aStore(...events);
  const before = await stored('lan');
  await expect(store.load('lan')).rejects.toThrow('Invalid weekly practice event');
  await expect(store.record('lan', second, false)).rejects.toThrow('Invalid weekly practice event');
  expect(await stored('lan')).toEqual(before);
});

test('stores at most 1,000 practice weeks', async () => {
  const full = weeks.slice(0, 1000).map((week) => aWeek(week, true));
  const { store } = aStore(...full);
  await expect(store.record('lan', weeks[1000]!, false)).rejects.toThrow('Invalid weekly practice storage');
  expect((await store.record('lan', first, false)).filter(({ xp }) => xp === 10)).toHaveLength(1);
});

test('combines practice weeks from the server and the device', async () => {
  const { store } = aStore(aWeek(first), aWeek(second, true), aWeek(third, true));
  const cloud = [
    { weekStart: fourth, skipped: true },
    { weekStart: first, skipped: true },
    { weekStart: second, skipped: false },
  ];
  expect(await store.mergeVerified('lan', cloud)).toEqual([
    aWeek(first),
    aWeek(second),
    aWeek(third, true),
    aWeek(fourth, true),
  ]);
  await expect(store.mergeVerified('lan', [{ ...cloud[0], xp: 0 }])).rejects.toThrow(
    'Invalid cloud practice event',
  );
  await expect(store.mergeVerified('lan', [cloud[0], cloud[0]])).rejects.toThrow(
    'Invalid weekly practice event',
  );
});
