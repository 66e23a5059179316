import { pendingLearningActivity } from './pendingLearningActivity';

const lessonId = 'tandry.vi.financial.v1.13';
const completion = {
  owner: 'lan',
  lessonId,
  version: 1,
  xp: 20,
  completedAt: '2026-01-01T08:00:00.000Z',
  reviewedOffsets: [7 as const],
};
const aPracticeWeek = (weekStart: string, skipped = false) => ({
  owner: 'lan',
  weekStart,
  action: 'review-records' as const,
  skipped,
  xp: skipped ? 0 : 10,
});
const cloudCompletionsOn = (day: string) => [
  { lesson_id: lessonId, content_version: 1, xp: 20, completed_at: `${day}T08:00:00.000Z` },
];
const review = { lessonId, contentVersion: 1, offset: 7 as const };

test.each([
  ['the server lacks the review', cloudCompletionsOn('2026-01-01'), [], [review]],
  ['the server already has the review', cloudCompletionsOn('2026-01-01'), [review], []],
  ['the server lacks the lesson', [], [], []],
  ['the review is not due yet', cloudCompletionsOn('2026-01-08'), [], []],
])('uploads a lesson review only if the server needs it: %s', (_, completions, reviews, expectedReviews) => {
  const cloud = { reviews, practice: [] };
  expect(
    pendingLearningActivity({ version: 1, completed: [completion] }, [], completions, cloud, '2026-01-14'),
  ).toEqual(expectedReviews.map((expected) => ({ kind: 'review', ...expected })));
});

test('uploads practice weeks that are missing on the server', () => {
  const weeks = [
    aPracticeWeek('2026-01-05'),
    aPracticeWeek('2026-01-12', true),
    aPracticeWeek('2026-01-19'),
    aPracticeWeek('2026-01-26'),
    aPracticeWeek('2026-02-02'),
  ];
  const practice = [
    { weekStart: '2026-01-05', skipped: true },
    { weekStart: '2026-01-12', skipped: false },
    { weekStart: '2026-01-19', skipped: false },
  ];
  const sent = pendingLearningActivity(
    { version: 1, completed: [] },
    weeks,
    [],
    { reviews: [], practice },
    '2026-02-01',
  );
  expect(sent).toEqual([
    { kind: 'practice', weekStart: '2026-01-05', skipped: false },
    { kind: 'practice', weekStart: '2026-01-26', skipped: false },
  ]);
});
