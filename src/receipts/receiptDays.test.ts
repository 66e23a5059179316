import { calendarReceiptDay, receiptCaptureDate } from './receiptDays';

const now = new Date('2024-05-20T08:15:00');
const noon = (day: string) => new Date(`${day}T12:00:00`).toISOString();

test.each([
  ['date on the receipt', '2024-05-01', '2024-05-06T00:00:00.000Z', noon('2024-05-06')],
  ['day that the user chose', '2024-05-01', null, noon('2024-05-01')],
  ['invalid date on the receipt', '2024-05-01', '31/02', noon('2024-05-01')],
  ['receipt of today, before noon', null, '2024-05-20T00:00:00.000Z', now.toISOString()],
  ['chosen day in the future', '2024-05-21', null, noon('2024-05-21')],
  ['no valid day', '2024-02-30', null, now.toISOString()],
])('returns the right purchase time (%s)', (_, chosen, read, instant) => {
  expect(receiptCaptureDate(chosen, read, now)).toBe(instant);
});

test('returns noon for a purchase of today if it is already past noon', () => {
  expect(receiptCaptureDate('2024-05-20', null, new Date('2024-05-20T12:01:00'))).toBe(noon('2024-05-20'));
});

test('shows a receipt on the day of its creation if the purchase date is unknown', () => {
  const [purchasedAt, fallback, createdAt] = ['2024-05-06', '2024-05-07', '2024-05-08'].map(noon);
  expect(calendarReceiptDay({ purchasedAt, createdAt }, fallback)).toBe('2024-05-06');
  expect(calendarReceiptDay({ purchasedAt: 'gestern', createdAt }, fallback)).toBe('2024-05-07');
  expect(calendarReceiptDay({ purchasedAt: null, createdAt }, '')).toBe('2024-05-08');
  expect(calendarReceiptDay({})).toBeNull();
});
