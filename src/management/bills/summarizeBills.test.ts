import type { Bill } from '@/src/ledger/records';
import { aBill } from '@/testing/records';
import { getDueState, summarizeBills } from './summarizeBills';

test('sorts unpaid bills by due date', () => {
  const createBill = (title: string, fields: Partial<Bill>) => aBill({ title, amount: 10, ...fields });
  const { unpaid, paid, unpaidTotal, paidTotal } = summarizeBills([
    createBill('next month', { dueAt: '2026-06-20T05:00:00.000Z' }),
    createBill('water', { status: 'paid', amount: 3 }),
    createBill('two months late', { dueAt: '2026-03-20T05:00:00.000Z', status: 'overdue' }),
    createBill('cancelled', { status: 'cancelled' }),
    createBill('archived', { deletedAt: '2026-05-01T05:00:00.000Z' }),
    createBill('same day', { dueAt: '2026-06-20T05:00:00.000Z' }),
  ]);
  const getTitles = (bills: Bill[]) => bills.map(({ title }) => title);
  expect([getTitles(unpaid), unpaidTotal]).toEqual([['two months late', 'next month', 'same day'], 30]);
  expect([getTitles(paid), paidTotal]).toEqual([['water'], 3]);
});

test.each([
  [73, 'pending', { daysUntilDue: 4, late: false, isDueSoon: false }],
  [72, 'pending', { daysUntilDue: 3, late: false, isDueSoon: true }],
  [-12, 'pending', { daysUntilDue: 0, late: false, isDueSoon: true }],
  [-25, 'pending', { daysUntilDue: -1, late: true, isDueSoon: true }],
  [240, 'overdue', { daysUntilDue: 10, late: true, isDueSoon: true }],
] as const)('detects bills that are late or due soon: %i hours left', (hours, status, due) => {
  const now = Date.parse('2026-05-20T05:00:00.000Z') - hours * 3_600_000;
  expect(getDueState(aBill({ dueAt: '2026-05-20T05:00:00.000Z', status }), now)).toEqual(due);
});
