import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isId } from '@/src/ledger/recordChecks';
import { weekStartForDay } from './learningDays';

/** One week in which the owner practised, or chose not to. */
export interface WeeklyPracticeEvent {
  owner: string;
  /** A Monday. */
  weekStart: string;
  action: 'review-records';
  skipped: boolean;
  xp: number;
}

export interface WeeklyPracticeDocument {
  schemaVersion: 1;
  /** In the order in which their weeks were first recorded. */
  events: WeeklyPracticeEvent[];
}

/** Some nineteen years. */
const mostWeeks = 1000;
export const xpFor = (skipped: boolean) => (skipped ? 0 : 10);

/** Records a week once. One that was skipped may still be done; one that is done stays done. */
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

  const known = events.find((event) => event.owner === owner && event.weekStart === weekStart);
  if (!known) return [...events, { owner, weekStart, action, skipped, xp: xpFor(skipped) }];
  if (skipped) return [...events];
  return events.map((event) => (event === known ? { ...event, skipped, xp: xpFor(skipped) } : event));
}

export function parseWeeklyPractice(stored: unknown, owner: string): WeeklyPracticeDocument {
  if (stored == null) return { schemaVersion: 1, events: [] };
  const { schemaVersion, events } = fieldsOf(stored);
  assertValid(
    schemaVersion === 1 && Array.isArray(events) && events.length <= mostWeeks,
    'Invalid weekly practice storage',
  );
  const weeks = new Set<string>();
  for (const event of events.map(fieldsOf) as Partial<WeeklyPracticeEvent>[]) {
    const { weekStart = '', action, skipped, xp } = event;
    assertValid(
      event.owner === owner &&
        action === 'review-records' &&
        typeof skipped === 'boolean' &&
        xp === xpFor(skipped) &&
        weekStart === weekStartForDay(weekStart) &&
        !weeks.has(weekStart),
      'Invalid weekly practice event',
    );
    weeks.add(weekStart);
  }
  return { schemaVersion: 1, events: events.map((event) => ({ ...event })) };
}
