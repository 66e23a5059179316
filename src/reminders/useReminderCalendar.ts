import { useMemo } from 'react';
import { useNow } from '@/src/design/useNow';
import { localCalendarDay } from '@/src/i18n/format';

export interface ReminderCalendar {
  month: string;
  day: string;
  /** Difference between UTC and the device's time in minutes, as returned by `getTimezoneOffset()`. */
  offset: number;
  /**
   * When this day was first seen, in milliseconds. It changes only once a day, because each change creates new
   * reminders.
   */
  now: number;
}

/** Returns today's date in the device's time zone. It changes at midnight and when the time zone changes. */
export function useReminderCalendar(): ReminderCalendar {
  const time = useNow(null);
  const day = localCalendarDay(time);
  const offset = time.getTimezoneOffset();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `now` must only change together with the day
  return useMemo(() => ({ month: day.slice(0, 7), day, offset, now: time.getTime() }), [day, offset]);
}
