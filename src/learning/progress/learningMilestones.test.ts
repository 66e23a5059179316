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
  ['nothing yet', [], [], 0, []],
  ['one lesson', [first!], [], 20, ['firstLesson']],
  ["somebody else's lesson", [{ ...first!, owner: 'minh' }], [], 0, []],
  ['a lesson that never was', [{ ...first!, version: 2 }], [], 0, []],
  [
    'a review earns no XP',
    [{ ...first!, reviewedOffsets: [30 as const] }],
    [],
    20,
    ['firstLesson', 'reviewedLesson'],
  ],
  ['weeks, skipped and done', [], [aWeek('2026-01-05', true), aWeek('2026-01-12')], 10, ['practicedWeek']],
  ['every lesson', completions, [], 600, ['firstLesson', 'threeLessons', 'allLessons']],
])('%s', (_, completed, weeks, xp, badges) => {
  expect(learningMilestones('lan', completed, weeks)).toEqual({ xp, badges });
});
