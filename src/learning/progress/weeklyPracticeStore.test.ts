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

test('a completed practice week stays completed, and a skipped one can still be completed', async () => {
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
  ['a start on a Tuesday', { weekStart: '2026-01-06' }, 'Invalid weekly practice'],
  ["a start day that doesn't exist", { weekStart: '2026-02-30' }, 'Invalid review day'],
  ['an invalid owner', { owner: 'lan/minh' }, 'Invalid weekly practice'],
  ['an unknown action', { action: 'shopping' as never }, 'Invalid weekly practice'],
])("doesn't record a practice week with %s", (_, fields, errorMessage) => {
  const week = { owner: 'lan', weekStart: first, action: 'review-records' as const, ...fields };
  expect(() => completeWeeklyPractice([], week, false)).toThrow(errorMessage);
});

test.each([
  ['a repeated week', [aWeek(), aWeek()]],
  ["another owner's week", [aWeek(first, false, 'minh')]],
  ['too much XP', [{ ...aWeek(), xp: 20 }]],
])('rejects stored practice weeks with %s, and never overwrites them', async (_, events) => {
  const { store, stored } = aStore(...events);
  const before = await stored('lan');
  await expect(store.load('lan')).rejects.toThrow('Invalid weekly practice event');
  await expect(store.record('lan', second, false)).rejects.toThrow('Invalid weekly practice event');
  expect(await stored('lan')).toEqual(before);
});

test('rejects a new practice week when 1,000 weeks are stored, but can still change old ones', async () => {
  const full = weeks.slice(0, 1000).map((week) => aWeek(week, true));
  const { store } = aStore(...full);
  await expect(store.record('lan', weeks[1000]!, false)).rejects.toThrow('Invalid weekly practice storage');
  expect((await store.record('lan', first, false)).filter(({ xp }) => xp === 10)).toHaveLength(1);
});

test('adds practice weeks from the server, and keeps completed weeks', async () => {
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
