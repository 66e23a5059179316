import { useState, useSyncExternalStore } from 'react';
import { shiftCalendarMonth } from '@/src/design/calendarDays';
import { localCalendarDay } from '@/src/i18n/format';
import { onForegroundChange } from '@/src/platform/device';

/** Returns the selected month, and functions to change it. */
export function useSelectedMonth() {
  const today = useSyncExternalStore(onForegroundChange, () => localCalendarDay());
  const currentMonth = today.slice(0, 7);
  const [selectedMonth, setSelectedMonth] = useState<string | null>(null);
  const month = selectedMonth ?? currentMonth;
  const changeMonth = (by: 1 | -1) => {
    const newMonth = shiftCalendarMonth(month, by);
    setSelectedMonth(newMonth === currentMonth ? null : newMonth);
  };
  return { month, today, changeMonth, showCurrentMonth: () => setSelectedMonth(null) };
}
