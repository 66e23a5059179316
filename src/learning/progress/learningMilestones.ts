import { curriculum, findLesson } from '../curriculum';
import type { LessonCompletion } from '../recordCompletion';
import { weekStartForDay } from './learningDays';
import type { WeeklyPracticeEvent } from './weeklyPractice';

export type Milestone = 'firstLesson' | 'threeLessons' | 'allLessons' | 'reviewedLesson' | 'practicedWeek';

/** Returns the user's XP (experience points) and badges. */
export function learningMilestones(
  owner: string,
  completions: readonly LessonCompletion[],
  events: readonly WeeklyPracticeEvent[],
): { xp: number; badges: Milestone[] } {
  const validCompletions = completions.filter(
    (completion) =>
      completion.owner === owner &&
      completion.xp === 20 &&
      findLesson(completion.lessonId, completion.version),
  );
  const lessonCount = new Set(validCompletions.map(({ lessonId, version }) => `${lessonId} ${version}`)).size;
  const practicedWeekCount = new Set(
    events
      .filter(
        (event) =>
          event.owner === owner &&
          !event.skipped &&
          event.xp === 10 &&
          event.action === 'review-records' &&
          event.weekStart === weekStartForDay(event.weekStart),
      )
      .map(({ weekStart }) => weekStart),
  ).size;

  const isMilestoneReached: Record<Milestone, boolean> = {
    firstLesson: lessonCount >= 1,
    threeLessons: lessonCount >= 3,
    allLessons: lessonCount === curriculum.lessons.length,
    reviewedLesson: validCompletions.some(({ reviewedOffsets }) => reviewedOffsets?.length),
    practicedWeek: practicedWeekCount >= 1,
  };
  const badges = (Object.keys(isMilestoneReached) as Milestone[]).filter(
    (milestone) => isMilestoneReached[milestone],
  );
  return { xp: 20 * lessonCount + 10 * practicedWeekCount, badges };
}
