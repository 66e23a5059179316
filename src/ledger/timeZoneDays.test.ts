import { createSeededRandom } from '@/testing/random';
import { getDayAt } from './timeZoneDays';

test('returns the correct date when daylight saving time starts or ends', () => {
  const random = createSeededRandom(1);
  const halfYear = 183 * 24 * 60 * 60 * 1000;
  // These time zones change their clocks in unusual ways. Apia once skipped a whole day.
  for (const timeZone of ['Asia/Ho_Chi_Minh', 'America/Havana', 'Australia/Lord_Howe', 'Pacific/Apia']) {
    const calendar = new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short' });
    for (const start of ['2011-12-30T09:30:00Z', '2024-11-03T04:30:00Z', '2024-03-31T16:59:59Z']) {
      for (let i = 0; i < 400; i += 1) {
        // The instants are close to the start at first, then further and further away.
        const time = Date.parse(start) + (random() - 0.5) * halfYear * (i / 400) ** 4;
        const instant = new Date(time).toISOString();
        expect([timeZone, instant, getDayAt(instant, timeZone)]).toEqual([
          timeZone,
          instant,
          calendar.format(time),
        ]);
      }
    }
  }
});

test('returns an empty text for an invalid date', () => {
  expect(getDayAt('soon', 'Asia/Ho_Chi_Minh')).toBe('');
});
