import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isId } from '@/src/ledger/recordChecks';
import { weekStartForDay } from './learningDays';

/** A week in which the user completed or skipped the practice. */
export interface WeeklyPracticeEvent {
  owner: string;
  /** A Monday, such as "2026-01-05". */
  weekStart: string;
  action: 'review-records';
  skipped: boolean;
  xp: number;
}

export interface WeeklyPracticeDocument {
  schemaVersion: 1;
  /** The weeks in the order in which they were first recorded. */
  events: WeeklyPracticeEvent[];
}

/** The maximum number of stored weeks, which is about 19 years. */
const maxStoredWeeks = 1000;
export const getWeeklyPracticeXp = (skipped: boolean) => (skipped ? 0 : 10);

/** Records a week as completed or skipped. A completed week always stays completed. */
export function completeWeeklyPractice(
  events: readonly WeeklyPracticeEvent[],
  week: Pick<WeeklyPracticeEvent, 'owner' | 'weekStart' | 'action'>,
  skipped: boolean,
): WeeklyPracticeEvent[] {
  const { owner, weekStart, action } = week;
  assertValid(isId(owner), 'Invalid weekly practice');
  assertValid(
    weekStart === weekStartForDay(weekStart) && action === 'review-records',
    'Invalid weekly practice',
  );

  const recordedWeek = events.find((event) => event.owner === owner && event.weekStart === weekStart);
  if (!recordedWeek)
    return [...events, { owner, weekStart, action, skipped, xp: getWeeklyPracticeXp(skipped) }];
  if (skipped) return [...events];
  return events.map((event) =>
    event === recordedWeek ? { ...event, skipped, xp: getWeeklyPracticeXp(skipped) } : event,
  );
}

export function parseWeeklyPractice(storedDocument: unknown, owner: string): WeeklyPracticeDocument {
  if (storedDocument == null) return { schemaVersion: 1, events: [] };
  const { schemaVersion, events } = getFields(storedDocument);
  assertValid(
    schemaVersion === 1 && Array.isArray(events) && events.length <= maxStoredWeeks,
    'Invalid weekly practice storage',
  );
  const seenWeeks = new Set<string>();
  for (const event of events.map(getFields) as Partial<WeeklyPracticeEvent>[]) {
    const { weekStart = '', action, skipped, xp } = event;
    assertValid(
      event.owner === owner &&
        action === 'review-records' &&
        typeof skipped === 'boolean' &&
        xp === getWeeklyPracticeXp(skipped) &&
        weekStart === weekStartForDay(weekStart) &&
        !seenWeeks.has(weekStart),
      'Invalid weekly practice event',
    );
    seenWeeks.add(weekStart);
  }
  return { schemaVersion: 1, events: events.map((event) => ({ ...event })) };
}
