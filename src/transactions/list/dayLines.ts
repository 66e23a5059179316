import type { Transaction } from '@/src/ledger/records';
import type { ListedEntry } from './categoryParts';
import type { DayGroup } from './dayGroups';

/** A row of the list, with what the paper of its day needs around it. */
export interface DayLine {
  row: ListedEntry;
  /** Given for the first line of a day. */
  heading: DayGroup | null;
  last: boolean;
}

/** The days one below the other, with only those rows left that are in `shown`. */
export function dayLines(days: DayGroup[], shown: ReadonlySet<Transaction> | null): DayLine[] {
  return days.flatMap((day) => {
    const rows = shown ? day.rows.filter((row) => shown.has(row)) : day.rows;
    return rows.map((row, index) => ({
      row,
      heading: index === 0 ? { ...day, rows } : null,
      last: index === rows.length - 1,
    }));
  });
}
