import { anAccount, aTransaction } from '@/testing/records';
import { applyGuestMutation } from './applyGuestMutation';
import { emptyGuestFinance, type GuestFinance } from './guestFinance';
import type { ReconcileMutation } from './guestMutation';
import { getTransactionsUpToStatement } from './guestReconciliation';

const aCashTransaction = (id: string, fields: Parameters<typeof aTransaction>[0]) =>
  aTransaction({ id, accountId: 'cash', occurredAt: '2026-03-10T05:00:00.000Z', ...fields });

const document: GuestFinance = {
  ...emptyGuestFinance(),
  accounts: [anAccount({ id: 'cash', openingBalance: 1_000_000 }), anAccount({ id: 'old', archived: true })],
  transactions: [
    aCashTransaction('pay', { kind: 'income', amount: 500_000 }),
    aCashTransaction('food', { kind: 'expense', amount: 200_000 }),
    aCashTransaction('in', {
      kind: 'transfer',
      amount: 40_000,
      accountId: 'bank',
      destinationAccountId: 'cash',
    }),
    aCashTransaction('out', { kind: 'transfer', amount: 10_000, destinationAccountId: 'bank' }),
    // 00:30 on April 1 in Vietnam.
    aCashTransaction('later', { occurredAt: '2026-03-31T17:30:00.000Z' }),
    aCashTransaction('elsewhere', { accountId: 'bank' }),
  ],
};

const request: ReconcileMutation = {
  type: 'reconcile.apply',
  id: 'request',
  accountId: 'cash',
  statementDate: '2026-03-31',
  statementBalance: 1_300_000,
  selectedTransactionIds: ['pay', 'food'],
  reason: '',
  occurredAt: '2026-03-31T12:00:00.000Z',
};

const reconcile = (change: Partial<ReconcileMutation> = {}, current = document) =>
  applyGuestMutation(current, { ...request, ...change }, new Date());
const reconciledWallets = ({ transactions }: GuestFinance) =>
  Object.fromEntries(transactions.map(({ id, reconciledAccountIds }) => [id, reconciledAccountIds]));

test('marks transactions that are on the bank statement', () => {
  const next = reconcile();
  expect(reconciledWallets(next)).toEqual({ pay: ['cash'], food: ['cash'], in: [], out: [] });
  expect(next.transactions.map(({ version }) => version)).toEqual([2, 2, 2, 2, 1, 1]);
  expect(next.transactions[0]!.updatedAt).toBe(request.occurredAt);
  expect(next.reconciliationReceipts).toEqual([
    { id: 'request', payload: expect.any(String), difference: 0 },
  ]);
});

test('corrects the wallet balance if the bank shows another balance', () => {
  const next = reconcile({
    selectedTransactionIds: ['pay', 'food', 'in', 'out'],
    statementBalance: 1_280_000,
    reason: ' phí ngân hàng ',
  });
  expect(next.transactions.at(-1)).toMatchObject({
    id: 'request',
    title: 'Điều chỉnh đối soát',
    kind: 'expense',
    amount: 50_000,
    note: 'phí ngân hàng',
    reconciledAccountIds: ['cash'],
  });
  expect(next.reconciliationReceipts?.[0]?.difference).toBe(-50_000);
});

test('the user can correct which transactions are on a bank statement', () => {
  const next = reconcile(
    { id: 'second', selectedTransactionIds: ['pay'], statementBalance: 1_500_000 },
    reconcile(),
  );
  expect(reconciledWallets(next)).toEqual({ pay: ['cash'], food: [], in: [], out: [] });
  expect(next.transactions[1]!.version).toBe(3);
});

test('ignores a bank statement that was already checked', () => {
  const next = reconcile();
  expect(reconcile({ selectedTransactionIds: ['food', 'pay'] }, next)).toBe(next);
  expect(() => reconcile({ statementBalance: 1 }, next)).toThrow('Reconciliation request conflict');
});

test.each<[string, Partial<ReconcileMutation>]>([
  ['Invalid reconciliation request', { id: '' }],
  ['Invalid reconciliation request', { reason: 'x'.repeat(1001) }],
  ['Invalid reconciliation request', { selectedTransactionIds: ['pay', 'pay'] }],
  ['Invalid reconciliation request', { statementBalance: 9_000_000_000_001 }],
  ['Invalid reconciliation request', { occurredAt: 'today' }],
  ['Legacy reconciliation requires review', { id: 'pay' }],
  ['Không thể đối soát tháng đã chốt.', { statementDate: '2026-01-31' }],
  ['Số dư sao kê không hợp lệ.', { accountId: 'old' }],
  ['Giao dịch đối soát không hợp lệ.', { selectedTransactionIds: ['later'] }],
  ['Giao dịch đối soát không hợp lệ.', { selectedTransactionIds: ['elsewhere'] }],
  ['Invalid reconciliation adjustment', { statementBalance: -9_000_000_000_000, reason: 'x' }],
  ['Cần lý do điều chỉnh.', { statementBalance: 1, reason: '  ' }],
])('rejects an invalid reconciliation: %s', (message, change) => {
  const close = {
    month: '2026-01',
    closedAt: request.occurredAt,
    income: 0,
    expense: 0,
    note: '',
    rollover: false,
  };
  const closed = { ...document, planningCloses: { '2026-01': close } };
  expect(() => reconcile(change, closed)).toThrow(message);
});

test('shows the correction of a wallet balance in every time zone', () => {
  const parse = Date.parse;
  const spy = jest.spyOn(Date, 'parse');
  spy.mockImplementation((text) => parse(text.endsWith('Z') ? text : `${text}+13:00`));
  const { accounts, transactions } = reconcile({ statementBalance: 1_290_000, reason: 'phí' });
  const listed = getTransactionsUpToStatement(transactions, accounts[0]!, request.statementDate);
  spy.mockRestore();
  expect(listed.map(({ id }) => id)).toContain(request.id);
});
