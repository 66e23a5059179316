import { calendarReceiptDay, receiptCaptureDate } from './receiptDays';

const now = new Date('2024-05-20T08:15:00');
const noon = (day: string) => new Date(`${day}T12:00:00`).toISOString();

test.each([
  ['the day on the receipt', '2024-05-01', '2024-05-06T00:00:00.000Z', noon('2024-05-06')],
  ['the chosen day', '2024-05-01', null, noon('2024-05-01')],
  ['the chosen day, when what was read is none', '2024-05-01', '31/02', noon('2024-05-01')],
  ['now, before noon of its day', null, '2024-05-20T00:00:00.000Z', now.toISOString()],
  ['a day to come', '2024-05-21', null, noon('2024-05-21')],
  ['now', '2024-02-30', null, now.toISOString()],
])('a purchase happened on %s', (_, chosen, read, instant) => {
  expect(receiptCaptureDate(chosen, read, now)).toBe(instant);
});

test('once noon has gone by, it is the time of a receipt of today', () => {
  expect(receiptCaptureDate('2024-05-20', null, new Date('2024-05-20T12:01:00'))).toBe(noon('2024-05-20'));
});

test('a receipt lies on the day of its purchase, else of the fallback, else of its making', () => {
  const [purchasedAt, fallback, createdAt] = ['2024-05-06', '2024-05-07', '2024-05-08'].map(noon);
  expect(calendarReceiptDay({ purchasedAt, createdAt }, fallback)).toBe('2024-05-06');
  expect(calendarReceiptDay({ purchasedAt: 'gestern', createdAt }, fallback)).toBe('2024-05-07');
  expect(calendarReceiptDay({ purchasedAt: null, createdAt }, '')).toBe('2024-05-08');
  expect(calendarReceiptDay({})).toBeNull();
});
