import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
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
  /** In the order in which the weeks were first recorded. */
  events: WeeklyPracticeEvent[];
}

/** About 19 years. */
const maxWeeks = 1000;
export const weeklyPracticeXp = (skipped: boolean) => (skipped ? 0 : 10);

/** Records each week once. A skipped week can still be completed, but a completed one can't become skipped. */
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

  const existing = events.find((event) => event.owner === owner && event.weekStart === weekStart);
  if (!existing) return [...events, { owner, weekStart, action, skipped, xp: weeklyPracticeXp(skipped) }];
  if (skipped) return [...events];
  return events.map((event) =>
    event === existing ? { ...event, skipped, xp: weeklyPracticeXp(skipped) } : event,
  );
}

export function parseWeeklyPractice(stored: unknown, owner: string): WeeklyPracticeDocument {
  if (stored == null) return { schemaVersion: 1, events: [] };
  const { schemaVersion, events } = fieldsOf(stored);
  assertValid(
    schemaVersion === 1 && Array.isArray(events) && events.length <= maxWeeks,
    'Invalid weekly practice storage',
  );
  const weeks = new Set<string>();
  for (const event of events.map(fieldsOf) as Partial<WeeklyPracticeEvent>[]) {
    const { weekStart = '', action, skipped, xp } = event;
    assertValid(
      event.owner === owner &&
        action === 'review-records' &&
        typeof skipped === 'boolean' &&
        xp === weeklyPracticeXp(skipped) &&
        weekStart === weekStartForDay(weekStart) &&
        !weeks.has(weekStart),
      'Invalid weekly practice event',
    );
    weeks.add(weekStart);
  }
  return { schemaVersion: 1, events: events.map((event) => ({ ...event })) };
}
