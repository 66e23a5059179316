import type { Bill } from '@/src/ledger/records';
import { aBill } from '@/testing/records';
import { billDue, billFigures } from './summarizeBills';

test('what is to be paid comes by date, and only what is paid counts as paid', () => {
  const bill = (title: string, fields: Partial<Bill>) => aBill({ title, amount: 10, ...fields });
  const { unpaid, paid, unpaidTotal, paidTotal } = billFigures([
    bill('next month', { dueAt: '2026-06-20T05:00:00.000Z' }),
    bill('water', { status: 'paid', amount: 3 }),
    bill('two months late', { dueAt: '2026-03-20T05:00:00.000Z', status: 'overdue' }),
    bill('cancelled', { status: 'cancelled' }),
    bill('archived', { deletedAt: '2026-05-01T05:00:00.000Z' }),
    bill('same day', { dueAt: '2026-06-20T05:00:00.000Z' }),
  ]);
  const titles = (bills: Bill[]) => bills.map(({ title }) => title);
  expect([titles(unpaid), unpaidTotal]).toEqual([['two months late', 'next month', 'same day'], 30]);
  expect([titles(paid), paidTotal]).toEqual([['water'], 3]);
});

test.each([
  [73, 'pending', { days: 4, late: false, soon: false }],
  [72, 'pending', { days: 3, late: false, soon: true }],
  [-12, 'pending', { days: 0, late: false, soon: true }],
  [-25, 'pending', { days: -1, late: true, soon: true }],
  [240, 'overdue', { days: 10, late: true, soon: true }],
] as const)('%i hours before its noon a bill that is %s stands at %j', (hours, status, due) => {
  const now = Date.parse('2026-05-20T05:00:00.000Z') - hours * 3_600_000;
  expect(billDue(aBill({ dueAt: '2026-05-20T05:00:00.000Z', status }), now)).toEqual(due);
});
