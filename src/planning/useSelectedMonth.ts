import { useState, useSyncExternalStore } from 'react';
import { shiftCalendarMonth } from '@/src/design/calendarDays';
import { localCalendarDay } from '@/src/i18n/format';
import { onForegroundChange } from '@/src/platform/device';

/** The month that a screen looks at, on the phone's own calendar. Who looks at the current one goes on with it. */
export function useViewedMonth() {
  const today = useSyncExternalStore(onForegroundChange, () => localCalendarDay());
  const currentMonth = today.slice(0, 7);
  const [chosen, choose] = useState<string | null>(null);
  const month = chosen ?? currentMonth;
  const move = (by: 1 | -1) => {
    const next = shiftCalendarMonth(month, by);
    choose(next === currentMonth ? null : next);
  };
  return { month, today, move, returnToNow: () => choose(null) };
}
