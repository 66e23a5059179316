import { countDaysInMonth, countLeadingEmptyCells } from '@/src/design/calendarDays';
import { isMonth } from '@/src/ledger/months';
import { msPerDay } from '@/src/ledger/timeZoneDays';

export interface CalendarCell {
  /** The date in the format "YYYY-MM-DD". */
  date: string;
  dayOfMonth: number;
  isInMonth: boolean;
}

/** Returns the days that the calendar shows for a month. The first and last week may include days of other months. */
export function getCalendarCells(month: string): CalendarCell[] {
  if (!isMonth(month)) return [];
  const leadingDayCount = countLeadingEmptyCells(month);
  const firstDayMs = Date.parse(`${month}-01`);
  return Array.from(
    { length: Math.ceil((leadingDayCount + countDaysInMonth(month)) / 7) * 7 },
    (_, index) => {
      const date = new Date(firstDayMs + (index - leadingDayCount) * msPerDay).toISOString().slice(0, 10);
      return { date, dayOfMonth: Number(date.slice(8)), isInMonth: date.startsWith(month) };
    },
  );
}
