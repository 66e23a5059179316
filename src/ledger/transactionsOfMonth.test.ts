import { seededRandom } from '@/testing/random';
import { aTransaction } from '@/testing/records';
import { monthAt } from './months';
import { dayAt } from './timeZoneDays';
import {
  transactionsInNextLocalMonth,
  transactionsOfMonth,
  transactionsOfUtcMonth,
} from './transactionsOfMonth';

test('finds the transactions of a month in a time zone or in UTC', () => {
  const late = aTransaction({ occurredAt: '2026-03-31T20:00:00.000Z' });
  const noon = aTransaction({ occurredAt: '2026-03-10T05:00:00.000Z' });
  const list = [late, aTransaction({ occurredAt: 'soon' }), noon];
  const inVietnam = (month: string) => transactionsOfMonth(list, month, 'Asia/Ho_Chi_Minh');
  expect(inVietnam('2026-03')).toEqual([noon]);
  expect(inVietnam('2026-04')).toEqual([late]);
  expect(transactionsOfUtcMonth(list, '2026-03')).toEqual([late, noon]);
  expect(transactionsOfMonth(list, '2026-03', 'America/Havana')).toEqual([late, noon]);
  expect(transactionsInNextLocalMonth(list, '2026-03', 'Asia/Ho_Chi_Minh')).toEqual([late]);
  expect(transactionsInNextLocalMonth(list, '2026-03', 'America/Havana')).toEqual([]);
  expect(() => transactionsOfMonth([], '2026-03', 'Mars/Olympus')).toThrow(RangeError);
  expect(inVietnam('2026-03')).toBe(inVietnam('2026-03'));
});

test('monthAt and dayAt return the same month in every time zone', () => {
  const random = seededRandom(2);
  for (const timeZone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago', 'Asia/Ho_Chi_Minh']) {
    for (let i = 0; i < 1_000; i += 1) {
      const instant = new Date(Date.UTC(2024, 0, 1) + random() * 400 * 86_400_000).toISOString();
      expect([instant, monthAt(instant, timeZone)]).toEqual([instant, dayAt(instant, timeZone).slice(0, 7)]);
    }
  }
});
