import { hasDayForm } from '@/src/ledger/recordChecks';
import { formatCalendarDate, localeFor } from './format';
import type { Language } from './languages';
import { translator } from './translator';

/** What a reminder is called in the app's own list. `due` is a day or an instant; only bills name it. */
export function reminderLabel(
  kind: 'bill' | 'subscription' | 'return' | 'warranty' | 'budget',
  title: string,
  due: string,
  language: Language = 'vi',
): string {
  const date = kind === 'bill' ? dueDate(due, language) : '';
  return translator('notifications', language)(`${kind}Label`, { title, date });
}

function dueDate(due: string, language: Language): string {
  if (hasDayForm(due)) return formatCalendarDate(due, language);
  return new Date(due).toLocaleDateString(localeFor(language));
}

/** What Android shows, on the lock screen too: no names, amounts or dates. */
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

/** What the screen says that is not among the sentences of "notifications". */
export const notificationScreenCopy = (language: Language) => (language === 'en' ? en : vi);
