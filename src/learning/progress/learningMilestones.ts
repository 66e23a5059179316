import { curriculum, findLesson } from '../curriculum';
import type { LessonCompletion } from '../recordCompletion';
import { weekStartForDay } from './learningDays';
import type { WeeklyPracticeEvent } from './weeklyPractice';

export type Milestone = 'firstLesson' | 'threeLessons' | 'allLessons' | 'reviewedLesson' | 'practicedWeek';

/** What an owner has reached. XP only say how much was learned: they buy nothing, and a pause costs none. */
export function learningMilestones(
  owner: string,
  completions: readonly LessonCompletion[],
  events: readonly WeeklyPracticeEvent[],
): { xp: number; badges: Milestone[] } {
  const completed = completions.filter(
    (entry) => entry.owner === owner && entry.xp === 20 && findLesson(entry.lessonId, entry.version),
  );
  const lessons = new Set(completed.map(({ lessonId, version }) => `${lessonId} ${version}`)).size;
  const weeks = new Set(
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

  const reached: Record<Milestone, boolean> = {
    firstLesson: lessons >= 1,
    threeLessons: lessons >= 3,
    allLessons: lessons === curriculum.lessons.length,
    reviewedLesson: completed.some(({ reviewedOffsets }) => reviewedOffsets?.length),
    practicedWeek: weeks >= 1,
  };
  const badges = (Object.keys(reached) as Milestone[]).filter((milestone) => reached[milestone]);
  return { xp: 20 * lessons + 10 * weeks, badges };
}
