import { useMemo } from 'react';
import { useNow } from '@/src/design/useNow';
import { localCalendarDay } from '@/src/i18n/format';

export interface ReminderCalendar {
  month: string;
  day: string;
  /** Minutes by which the phone's clock is behind UTC. */
  offset: number;
  /** When this day was first seen, in milliseconds: it stands still, or each minute would bring new reminders. */
  now: number;
}

/** Today, on the phone's own calendar. Changes at midnight, and when the phone comes into another time zone. */
export function useReminderCalendar(): ReminderCalendar {
  const time = useNow(null);
  const day = localCalendarDay(time);
  const offset = time.getTimezoneOffset();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first moment of the day counts, not each later one
  return useMemo(() => ({ month: day.slice(0, 7), day, offset, now: time.getTime() }), [day, offset]);
}
