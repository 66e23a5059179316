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

test('a week is done for good, and one that was skipped can still be done', async () => {
  const { store } = aStore();
  expect(await store.load('lan')).toEqual([]);
  await store.record('lan', first, true);
  await store.record('lan', second, false);
  expect(await store.record('lan', first, false)).toEqual([aWeek(first), aWeek(second)]);
  const heard = jest.fn();
  store.subscribe('lan', heard);
  expect(await store.record('lan', second, true)).toEqual([aWeek(first), aWeek(second)]);
  expect(heard).toHaveBeenCalledTimes(1);
});

test.each([
  ['a Tuesday', { weekStart: '2026-01-06' }, 'Invalid weekly practice'],
  ['no day at all', { weekStart: '2026-02-30' }, 'Invalid review day'],
  ['somebody who cannot be', { owner: 'lan/minh' }, 'Invalid weekly practice'],
  ['something else', { action: 'shopping' as never }, 'Invalid weekly practice'],
])('%s is not recorded', (_, fields, complaint) => {
  const week = { owner: 'lan', weekStart: first, action: 'review-records' as const, ...fields };
  expect(() => completeWeeklyPractice([], week, false)).toThrow(complaint);
});

test.each([
  ['a week twice', [aWeek(), aWeek()]],
  ["another owner's week", [aWeek(first, false, 'minh')]],
  ['more XP than a week gives', [{ ...aWeek(), xp: 20 }]],
])('%s: nothing is read or written over', async (_, events) => {
  const { store, stored } = aStore(...events);
  const before = await stored('lan');
  await expect(store.load('lan')).rejects.toThrow('Invalid weekly practice event');
  await expect(store.record('lan', second, false)).rejects.toThrow('Invalid weekly practice event');
  expect(await stored('lan')).toEqual(before);
});

test('a full document takes no new week, but changes an old one', async () => {
  const full = weeks.slice(0, 1000).map((week) => aWeek(week, true));
  const { store } = aStore(...full);
  await expect(store.record('lan', weeks[1000]!, false)).rejects.toThrow('Invalid weekly practice storage');
  expect((await store.record('lan', first, false)).filter(({ xp }) => xp === 10)).toHaveLength(1);
});

test('the weeks that the server knows are added, and turn back none that is done here', async () => {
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
