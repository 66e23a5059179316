import { localCalendarDay } from '@/src/i18n/format';
import { msPerDay } from '@/src/ledger/timeZoneDays';
import { type Keepsake, keepsakeCategories } from './keepsake';

/** Returns the categories that have at least one keepsake. */
export const getUsedCategories = (items: Keepsake[]): string[] =>
  keepsakeCategories.filter((category) => items.some((item) => item.category === category));

const toLowerCase = (text: string) => text.toLocaleLowerCase('vi-VN');

export function filterKeepsakes(
  items: Keepsake[],
  categoryFilter: string | null,
  search: string,
): Keepsake[] {
  const searchText = toLowerCase(search);
  return items.filter(
    ({ title, category, note }) =>
      (categoryFilter === null || category === categoryFilter) &&
      toLowerCase([title, category, note].join(' ')).includes(searchText),
  );
}

export function keepsakeCollectionState(
  loading: boolean,
  failed: boolean,
  visibleCount: number,
  search: string,
): 'items' | 'loading' | 'error' | 'no-results' | 'empty' {
  if (visibleCount > 0) return 'items';
  if (loading) return 'loading';
  if (failed) return 'error';
  return search.trim() ? 'no-results' : 'empty';
}

/** Returns the question that the user must confirm before a keepsake is deleted. */
export const keepsakeDeleteMessage = (isDeviceOnly: boolean): string =>
  isDeviceOnly
    ? 'Ảnh và thông tin của món đồ sẽ bị xóa khỏi thiết bị này.'
    : 'Món đồ sẽ được lưu trữ và không còn xuất hiện trong bộ sưu tập đã đồng bộ.';

const maxWarrantyDaysShown = 90;

/** Returns how many days of the warranty are left, or null if there is nothing to show. */
export function getWarrantyDaysLeft(lastDay: string | null, now = new Date()): number | null {
  const daysLeft = lastDay ? (Date.parse(lastDay) - Date.parse(localCalendarDay(now))) / msPerDay + 1 : 0;
  return daysLeft >= 1 && daysLeft <= maxWarrantyDaysShown ? daysLeft : null;
}
