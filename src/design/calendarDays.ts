import { isMonth } from '@/src/ledger/months';
import { hasDayForm } from '@/src/ledger/recordChecks';

/** The day of a month "YYYY-MM" as "YYYY-MM-DD". */
export function calendarDate(month: string, day: number): string {
  if (!isMonth(month) || !Number.isInteger(day) || day < 1 || day > daysIn(month)) {
    throw new Error('Invalid calendar date.');
  }
  return `${month}-${String(day).padStart(2, '0')}`;
}

export function displayCalendarDate(day: string): string {
  return hasDayForm(day) ? day.split('-').reverse().join('/') : 'Chọn ngày';
}

export function shiftCalendarMonth(month: string, by: number): string {
  const [year = 0, number = 1] = month.split('-').map(Number);
  const months = year * 12 + number - 1 + by;
  return `${String(Math.floor(months / 12)).padStart(4, '0')}-${String((((months % 12) + 12) % 12) + 1).padStart(2, '0')}`;
}

/** The month that a calendar opens on for a day of the form "YYYY-MM-DD"; null where no such month exists. */
export function monthOf(day: string): string | null {
  const month = day.slice(0, 7);
  return hasDayForm(day) && isMonth(month) ? month : null;
}

export function daysIn(month: string): number {
  const [year = 0, number = 1] = month.split('-').map(Number);
  return new Date(year, number, 0).getDate();
}

/** Empty places before the first day in a week that starts on Monday. */
export function leadingBlanks(month: string): number {
  const [year = 0, number = 1] = month.split('-').map(Number);
  return (new Date(year, number - 1, 1).getDay() + 6) % 7;
}
