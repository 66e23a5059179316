import { isMonth } from '@/src/ledger/months';
import { hasDayFormat } from '@/src/ledger/recordChecks';

/** Returns the date "YYYY-MM-DD" for a month "YYYY-MM" and a day. Throws if the date doesn't exist. */
export function calendarDate(month: string, day: number): string {
  if (!isMonth(month) || !Number.isInteger(day) || day < 1 || day > countDaysInMonth(month)) {
    throw new Error('Invalid calendar date.');
  }
  return `${month}-${String(day).padStart(2, '0')}`;
}

export function displayCalendarDate(day: string): string {
  return hasDayFormat(day) ? day.split('-').reverse().join('/') : 'Chọn ngày';
}

export function shiftCalendarMonth(month: string, offset: number): string {
  const [year = 0, monthNumber = 1] = month.split('-').map(Number);
  const monthsSinceYearZero = year * 12 + monthNumber - 1 + offset;
  return `${String(Math.floor(monthsSinceYearZero / 12)).padStart(4, '0')}-${String((((monthsSinceYearZero % 12) + 12) % 12) + 1).padStart(2, '0')}`;
}

/** Returns the month "YYYY-MM" of a date, or null if the month is invalid. */
export function getMonthOfDate(day: string): string | null {
  const month = day.slice(0, 7);
  return hasDayFormat(day) && isMonth(month) ? month : null;
}

export function countDaysInMonth(month: string): number {
  const [year = 0, monthNumber = 1] = month.split('-').map(Number);
  return new Date(year, monthNumber, 0).getDate();
}

/** Returns the number of empty calendar cells before the first day of the month. */
export function countLeadingEmptyCells(month: string): number {
  const [year = 0, monthNumber = 1] = month.split('-').map(Number);
  return (new Date(year, monthNumber - 1, 1).getDay() + 6) % 7;
}
