import { anOwnerStorage } from '@/testing/ownerStorage';
import { createLearningProgressStore } from './lessonProgressStore';

const lesson = (number: string) => `tandry.vi.financial.v1.${number}`;
const evening = '2026-01-01T20:00:00.000Z';
const aCompletion = (fields = {}) => ({
  owner: 'lan',
  lessonId: lesson('13'),
  version: 1,
  xp: 20,
  completedAt: evening,
  ...fields,
});

function aStore(completed?: object[]) {
  const { storage, stored } = anOwnerStorage(completed ? { lan: { version: 1, completed } } : {});
  const clock = { now: evening };
  return { store: createLearningProgressStore(storage, () => new Date(clock.now)), stored, clock };
}

test('counts a completed lesson only once', async () => {
  const { store, clock } = aStore();
  await store.complete('lan', lesson('13'), 1);
  clock.now = '2026-01-02T08:00:00.000Z';
  await store.complete('lan', lesson('13'), 1);
  const { completed } = await store.complete('lan', lesson('01'), 1);
  expect(completed).toEqual([
    aCompletion(),
    aCompletion({ lessonId: lesson('01'), completedAt: '2026-01-02T08:00:00.000Z' }),
  ]);
  await expect(store.complete('lan', lesson('13'), 2)).rejects.toThrow('Unknown lesson version');
  await expect(store.complete('lan/minh', lesson('13'), 1)).rejects.toThrow('Invalid learning owner');
});

test('plans lesson reviews after 7 and 30 days', async () => {
  const withoutTime = aCompletion({ lessonId: lesson('01'), completedAt: undefined });
  const { store, clock } = aStore([aCompletion(), withoutTime]);
  const dueOffsets = async (day: string) => (await store.dueReviews('lan', day)).map(({ offset }) => offset);
  expect(await dueOffsets('2026-01-07')).toEqual([]);
  expect(await store.dueReviews('lan', '2026-01-08')).toEqual([
    { lessonId: lesson('13'), version: 1, offset: 7, dueDay: '2026-01-08' },
  ]);
  expect(await dueOffsets('2026-02-15')).toEqual([7, 30]);
  await expect(dueOffsets('2026-1-8')).rejects.toThrow('Invalid review date');

  clock.now = '2026-01-07T23:59:00.000Z';
  await expect(store.review('lan', lesson('13'), 1, 7)).rejects.toThrow('Review is not due');
  clock.now = '2026-01-08T00:00:00.000Z';
  await expect(store.review('lan', lesson('13'), 1, 30)).rejects.toThrow('Review is not due');
  await expect(store.review('lan', lesson('01'), 1, 7)).rejects.toThrow('Review is not due');
  await store.review('lan', lesson('13'), 1, 7);
  const { completed } = await store.review('lan', lesson('13'), 1, 7);
  expect(completed[0]).toEqual(aCompletion({ reviewedOffsets: [7] }));
  expect(await dueOffsets('2026-02-15')).toEqual([30]);
});

test.each([
  ['too few points', [aCompletion({ xp: 10 })], 'Invalid learning history'],
  ['a repeated lesson', [aCompletion(), aCompletion()], 'Invalid learning history'],
  ['an unknown lesson version', [aCompletion({ version: 2 })], 'Invalid learning history'],
  ['an invalid time', [aCompletion({ completedAt: 'yesterday' })], 'Invalid completion date'],
  ['a repeated review', [aCompletion({ reviewedOffsets: [7, 7] })], 'Invalid review history'],
])("doesn't overwrite damaged learning progress: %s", async (_, completed, errorMessage) => {
  const { store, stored } = aStore(completed);
  const before = await stored('lan');
  await expect(store.load('lan')).rejects.toThrow(errorMessage);
  await expect(store.complete('lan', lesson('02'), 1)).rejects.toThrow(errorMessage);
  expect(await stored('lan')).toEqual(before);
});

test('combines completed lessons from the server and the device', async () => {
  const { store } = aStore([
    aCompletion({ reviewedOffsets: [7] }),
    aCompletion({ lessonId: lesson('01'), completedAt: undefined }),
  ]);
  const verified = (number: string) => ({
    lesson_id: lesson(number),
    content_version: 1,
    xp: 20,
    completed_at: '2026-03-01T07:00:00+07:00',
  });
  const later = { completedAt: '2026-03-01T00:00:00.000Z' };
  await store.mergeVerified('lan', [verified('02'), verified('13'), verified('01')]);
  const review = (number: string) => ({ lessonId: lesson(number), contentVersion: 1, offset: 30 });
  const { completed } = await store.mergeReviews('lan', [review('13'), review('30')]);
  expect(completed).toEqual([
    aCompletion({ reviewedOffsets: [7, 30] }),
    aCompletion({ lessonId: lesson('01'), ...later, reviewedOffsets: [] }),
    aCompletion({ lessonId: lesson('02'), ...later, reviewedOffsets: [] }),
  ]);

  await expect(store.mergeVerified('lan', [verified('99')])).rejects.toThrow('Invalid learning history');
  await expect(store.mergeReviews('lan', [review('13'), review('13')])).rejects.toThrow(
    'Duplicate cloud review',
  );
});
