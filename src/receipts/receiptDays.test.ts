import { calendarReceiptDay, receiptCaptureDate } from './receiptDays';

const now = new Date('2024-05-20T08:15:00');
const noon = (day: string) => new Date(`${day}T12:00:00`).toISOString();

test.each([
  ['noon on the date of the receipt', '2024-05-01', '2024-05-06T00:00:00.000Z', noon('2024-05-06')],
  ['noon on the selected day if the receipt has no date', '2024-05-01', null, noon('2024-05-01')],
  ['noon on the selected day if the receipt date is invalid', '2024-05-01', '31/02', noon('2024-05-01')],
  ['the current time if it is still morning', null, '2024-05-20T00:00:00.000Z', now.toISOString()],
  ['noon on a selected day in the future', '2024-05-21', null, noon('2024-05-21')],
  ['the current time if no day is known', '2024-02-30', null, now.toISOString()],
])('chooses the purchase time of a receipt: %s', (_, chosen, read, instant) => {
  expect(receiptCaptureDate(chosen, read, now)).toBe(instant);
});

test('uses noon if the exact purchase time is unknown', () => {
  expect(receiptCaptureDate('2024-05-20', null, new Date('2024-05-20T12:01:00'))).toBe(noon('2024-05-20'));
});

test('shows a receipt without a purchase date on the day it was created', () => {
  const [purchasedAt, fallback, createdAt] = ['2024-05-06', '2024-05-07', '2024-05-08'].map(noon);
  expect(calendarReceiptDay({ purchasedAt, createdAt }, fallback)).toBe('2024-05-06');
  expect(calendarReceiptDay({ purchasedAt: 'gestern', createdAt }, fallback)).toBe('2024-05-07');
  expect(calendarReceiptDay({ purchasedAt: null, createdAt }, '')).toBe('2024-05-08');
  expect(calendarReceiptDay({})).toBeNull();
});
