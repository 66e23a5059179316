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
const aWeek = (weekStart: string, skipped = false) => ({
  owner: 'lan',
  weekStart,
  action: 'review-records' as const,
  skipped,
  xp: skipped ? 0 : 10,
});
const verifiedOn = (day: string) => [
  { lesson_id: lessonId, content_version: 1, xp: 20, completed_at: `${day}T08:00:00.000Z` },
];
const review = { lessonId, contentVersion: 1, offset: 7 as const };

test.each([
  ['it lacks', verifiedOn('2026-01-01'), [], [review]],
  ['it has', verifiedOn('2026-01-01'), [review], []],
  ['of a lesson that it does not know', [], [], []],
  ['that lies ahead by its own time', verifiedOn('2026-01-08'), [], []],
])('the server gets a review %s', (_, completions, reviews, sent) => {
  const cloud = { reviews, practice: [] };
  expect(
    pendingLearningActivity({ version: 1, completed: [completion] }, [], completions, cloud, '2026-01-14'),
  ).toEqual(sent.map((known) => ({ kind: 'review', ...known })));
});

test('the server gets the weeks that it lacks or has as skipped, but none of the future', () => {
  const weeks = [
    aWeek('2026-01-05'),
    aWeek('2026-01-12', true),
    aWeek('2026-01-19'),
    aWeek('2026-01-26'),
    aWeek('2026-02-02'),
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
