import { curriculum } from '../curriculum';
import { learningMilestones } from './learningMilestones';

const completions = curriculum.lessons.map(({ lessonId, version }) => ({
  owner: 'lan',
  lessonId,
  version,
  xp: 20,
}));
const [first] = completions;
const aWeek = (weekStart: string, skipped = false) => ({
  owner: 'lan',
  weekStart,
  action: 'review-records' as const,
  skipped,
  xp: skipped ? 0 : 10,
});

test.each([
  ['no progress', [], [], 0, []],
  ['one lesson', [first!], [], 20, ['firstLesson']],
  ['a lesson of another user', [{ ...first!, owner: 'minh' }], [], 0, []],
  ["a lesson version that doesn't exist", [{ ...first!, version: 2 }], [], 0, []],
  [
    'a reviewed lesson',
    [{ ...first!, reviewedOffsets: [30 as const] }],
    [],
    20,
    ['firstLesson', 'reviewedLesson'],
  ],
  [
    'a skipped and a completed week',
    [],
    [aWeek('2026-01-05', true), aWeek('2026-01-12')],
    10,
    ['practicedWeek'],
  ],
  ['all lessons', completions, [], 600, ['firstLesson', 'threeLessons', 'allLessons']],
])('calculates the learning points and badges: %s', (_, completed, weeks, xp, badges) => {
  expect(learningMilestones('lan', completed, weeks)).toEqual({ xp, badges });
});
