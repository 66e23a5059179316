import { useMemo } from 'react';
import { useNow } from '@/src/design/useNow';
import { localCalendarDay } from '@/src/i18n/format';

export interface ReminderCalendar {
  month: string;
  day: string;
  /** Difference between UTC and the device's time in minutes, as returned by `getTimezoneOffset()`. */
  offset: number;
  /** A time on this day, in milliseconds. It changes only once a day. */
  now: number;
}

/** Returns today's date in the device's time zone. It changes at midnight and when the time zone changes. */
export function useReminderCalendar(): ReminderCalendar {
  const currentTime = useNow(null);
  const day = localCalendarDay(currentTime);
  const offset = currentTime.getTimezoneOffset();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `now` must only change together with the day
  return useMemo(() => ({ month: day.slice(0, 7), day, offset, now: currentTime.getTime() }), [day, offset]);
}
