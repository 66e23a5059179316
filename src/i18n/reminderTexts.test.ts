/*
 * Checks the reminder labels, which contain the name of the item, and the texts of system
 * notifications, which must stay general.
 */
import { privateReminderCopy, reminderLabel } from './reminderTexts';

test.each([
  ['bill', 'vi', 'Tiền điện · hạn 05/03/2024'],
  ['bill', 'en', 'Tiền điện · due 03/05/2024'],
  ['subscription', 'vi', 'Tiền điện sắp đến kỳ thanh toán'],
  ['return', 'en', 'Tiền điện return period ends soon'],
  ['warranty', 'vi', 'Tiền điện sắp hết hạn bảo hành'],
  ['budget', 'en', 'Tiền điện reached its warning threshold'],
] as const)('returns the text of a %s reminder in the language "%s"', (kind, language, label) => {
  expect(reminderLabel(kind, 'Tiền điện', '2024-03-05', language)).toBe(label);
});

test('shows the due date of a bill in the time zone of the device', () => {
  // Month 2 is March. Noon is built in local time, so the expected day is the same in whatever
  // time zone the test runs.
  const noon = new Date(2024, 2, 5, 12).toISOString();
  expect(reminderLabel('bill', 'Wifi', noon)).toBe('Wifi · hạn 5/3/2024');
});

test('system notifications contain no private data', () => {
  expect(privateReminderCopy('budget', 'en')).toEqual({
    title: 'TanDry · Budget',
    body: 'A budget has reached its warning threshold. Open TanDry to review it.',
    channel: 'TanDry reminders',
  });
  // Without a language argument, the text is Vietnamese.
  expect(privateReminderCopy('reminder').title).toBe('TanDry · Nhắc việc');
});
