import { localCalendarDay } from '@/src/i18n/format';
import { dayMs } from '@/src/ledger/timeZoneDays';
import { type Keepsake, keepsakeCategories } from './keepsake';

/** The categories by which a collection can be filtered. */
export const categoriesIn = (items: Keepsake[]): string[] =>
  keepsakeCategories.filter((category) => items.some((item) => item.category === category));

const lowerCased = (text: string) => text.toLocaleLowerCase('vi-VN');

export function visibleKeepsakes(items: Keepsake[], filter: string | null, search: string): Keepsake[] {
  const wanted = lowerCased(search);
  return items.filter(
    ({ title, category, note }) =>
      (filter === null || category === filter) &&
      lowerCased([title, category, note].join(' ')).includes(wanted),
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

/** What a person must know before an item goes. */
export const keepsakeDeleteMessage = (onDeviceOnly: boolean): string =>
  onDeviceOnly
    ? 'Ảnh và thông tin của món đồ sẽ bị xóa khỏi thiết bị này.'
    : 'Món đồ sẽ được lưu trữ và không còn xuất hiện trong bộ sưu tập đã đồng bộ.';

const longestNotice = 90;

/** How many days a warranty still holds, today included; null when it is over, or when there is no hurry. */
export function warrantyDaysLeft(until: string | null, now = new Date()): number | null {
  const days = until ? (Date.parse(until) - Date.parse(localCalendarDay(now))) / dayMs + 1 : 0;
  return days >= 1 && days <= longestNotice ? days : null;
}
