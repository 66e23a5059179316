import { hasDayFormat } from '@/src/ledger/recordChecks';
import { formatCalendarDate, localeFor } from './format';
import type { Language } from './languages';
import { translator } from './translator';

/** Returns the text of a reminder. For bills, it includes the due date. */
export function reminderLabel(
  kind: 'bill' | 'subscription' | 'return' | 'warranty' | 'budget',
  title: string,
  due: string,
  language: Language = 'vi',
): string {
  const date = kind === 'bill' ? formatDueDate(due, language) : '';
  return translator('notifications', language)(`${kind}Label`, { title, date });
}

function formatDueDate(due: string, language: Language): string {
  if (hasDayFormat(due)) return formatCalendarDate(due, language);
  return new Date(due).toLocaleDateString(localeFor(language));
}

/** Returns a text without names or amounts, because other people can see it on the lock screen. */
export function privateReminderCopy(kind: 'reminder' | 'budget', language: Language = 'vi') {
  const t = translator('notifications', language);
  return { title: t(`${kind}Title`), body: t(`${kind}Body`), channel: t('channel') };
}

const vi = {
  emptyTitle: 'Không có thông báo mới',
  emptyBody: 'Nhắc hạn hoá đơn và túi sắp chạm hạn mức sẽ hiện ở đây.',
  readAll: 'Đánh dấu đã đọc hết',
};

const en: typeof vi = {
  emptyTitle: 'No new notifications',
  emptyBody: 'Bill due-date reminders and pockets nearing their limit will show up here.',
  readAll: 'Mark all as read',
};

/** Returns the texts of the notification screen. */
export const notificationScreenCopy = (language: Language) => (language === 'en' ? en : vi);
