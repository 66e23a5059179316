import { countLeadingEmptyCells, daysInMonth } from '@/src/design/calendarDays';
import { isMonth } from '@/src/ledger/months';
import { dayMs } from '@/src/ledger/timeZoneDays';

export interface CalendarCell {
  /** "YYYY-MM-DD" */
  date: string;
  dayOfMonth: number;
  isInMonth: boolean;
}

/**
 * Returns the calendar days of a month. Days of the neighboring months complete the first and the last week. Empty if
 * the month is invalid.
 */
export function getCalendarCells(month: string): CalendarCell[] {
  if (!isMonth(month)) return [];
  const leadingDayCount = countLeadingEmptyCells(month);
  const firstDayMs = Date.parse(`${month}-01`);
  return Array.from({ length: Math.ceil((leadingDayCount + daysInMonth(month)) / 7) * 7 }, (_, index) => {
    const date = new Date(firstDayMs + (index - leadingDayCount) * dayMs).toISOString().slice(0, 10);
    return { date, dayOfMonth: Number(date.slice(8)), isInMonth: date.startsWith(month) };
  });
}
