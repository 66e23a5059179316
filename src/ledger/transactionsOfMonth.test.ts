import { seededRandom } from '@/testing/random';
import { aTransaction } from '@/testing/records';
import { zoneMonth } from './months';
import { dayAt } from './timeZoneDays';
import { entriesOfNextMonth, recordsOfMonth, recordsOfUtcMonth } from './transactionsOfMonth';

test('a record belongs to one month of the zone, and perhaps to another in UTC', () => {
  const late = aTransaction({ occurredAt: '2026-03-31T20:00:00.000Z' });
  const noon = aTransaction({ occurredAt: '2026-03-10T05:00:00.000Z' });
  const list = [late, aTransaction({ occurredAt: 'soon' }), noon];
  const inVietnam = (month: string) => recordsOfMonth(list, month, 'Asia/Ho_Chi_Minh');
  expect(inVietnam('2026-03')).toEqual([noon]);
  expect(inVietnam('2026-04')).toEqual([late]);
  expect(recordsOfUtcMonth(list, '2026-03')).toEqual([late, noon]);
  expect(recordsOfMonth(list, '2026-03', 'America/Havana')).toEqual([late, noon]);
  expect(entriesOfNextMonth(list, '2026-03', 'Asia/Ho_Chi_Minh')).toEqual([late]);
  expect(entriesOfNextMonth(list, '2026-03', 'America/Havana')).toEqual([]);
  expect(() => recordsOfMonth([], '2026-03', 'Mars/Olympus')).toThrow(RangeError);
  expect(inVietnam('2026-03')).toBe(inVietnam('2026-03'));
});

test('a month begins and ends with its days, wherever the zone lies', () => {
  const random = seededRandom(2);
  for (const timeZone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago', 'Asia/Ho_Chi_Minh']) {
    for (let i = 0; i < 1_000; i += 1) {
      const instant = new Date(Date.UTC(2024, 0, 1) + random() * 400 * 86_400_000).toISOString();
      expect([instant, zoneMonth(instant, timeZone)]).toEqual([
        instant,
        dayAt(instant, timeZone).slice(0, 7),
      ]);
    }
  }
});
