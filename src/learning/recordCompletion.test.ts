import { recordCompletion } from './recordCompletion';

test('saves a completed lesson only once for each user', () => {
  const first = recordCompletion([], 'vy', 'lesson', 1);
  expect(first).toEqual([{ owner: 'vy', lessonId: 'lesson', version: 1, xp: 20 }]);

  const again = recordCompletion(first, 'vy', 'lesson', 1);
  expect(again).toHaveLength(1);
  expect(again[0]).toBe(first[0]);

  const newVersion = recordCompletion(first, 'vy', 'lesson', 2);
  expect(newVersion).toHaveLength(2);
  expect(newVersion[0]).toBe(first[0]);
  expect(first).toHaveLength(1);
});

test.each([
  ['', 'lesson', 1],
  ['vy', '', 1],
  ['vy', 'lesson', 0],
  ['vy', 'lesson', 1.5],
  ['vy', 'lesson', 2 ** 53],
])('rejects an invalid completed lesson: user %j, lesson %j, version %j', (owner, lessonId, version) => {
  expect(() => recordCompletion([], owner, lessonId, version)).toThrow('Invalid completion identity');
});
