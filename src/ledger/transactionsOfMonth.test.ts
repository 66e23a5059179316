import { createSeededRandom } from '@/testing/random';
import { aTransaction } from '@/testing/records';
import { getMonthInTimeZone } from './months';
import { getDayAt } from './timeZoneDays';
import {
  getTransactionsInNextLocalMonth,
  getTransactionsOfMonth,
  getTransactionsOfUtcMonth,
} from './transactionsOfMonth';

test('finds the transactions of a month', () => {
  const late = aTransaction({ occurredAt: '2026-03-31T20:00:00.000Z' });
  const noon = aTransaction({ occurredAt: '2026-03-10T05:00:00.000Z' });
  const list = [late, aTransaction({ occurredAt: 'soon' }), noon];
  const inVietnam = (month: string) => getTransactionsOfMonth(list, month, 'Asia/Ho_Chi_Minh');
  expect(inVietnam('2026-03')).toEqual([noon]);
  expect(inVietnam('2026-04')).toEqual([late]);
  expect(getTransactionsOfUtcMonth(list, '2026-03')).toEqual([late, noon]);
  expect(getTransactionsOfMonth(list, '2026-03', 'America/Havana')).toEqual([late, noon]);
  expect(getTransactionsInNextLocalMonth(list, '2026-03', 'Asia/Ho_Chi_Minh')).toEqual([late]);
  expect(getTransactionsInNextLocalMonth(list, '2026-03', 'America/Havana')).toEqual([]);
  expect(() => getTransactionsOfMonth([], '2026-03', 'Mars/Olympus')).toThrow(RangeError);
  expect(inVietnam('2026-03')).toBe(inVietnam('2026-03'));
});

test('finds the correct month of a transaction in every time zone', () => {
  const random = createSeededRandom(2);
  for (const timeZone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago', 'Asia/Ho_Chi_Minh']) {
    for (let i = 0; i < 1_000; i += 1) {
      const instant = new Date(Date.UTC(2024, 0, 1) + random() * 400 * 86_400_000).toISOString();
      expect([instant, getMonthInTimeZone(instant, timeZone)]).toEqual([
        instant,
        getDayAt(instant, timeZone).slice(0, 7),
      ]);
    }
  }
});
