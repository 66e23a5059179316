import { emptyGuestFinance, guestOwnerId } from '@/src/ledger/guestFinance';
import { aBill, aBudget, anAccount, aSplit, aSubscription, aTransaction } from '@/testing/records';
import { validScheduleInstant } from './scheduleInstant';
import { validateGuestBackupPayload } from './validateGuestBackup';

const wallet = anAccount({ id: 'wallet' });
const dollarWallet = anAccount({ id: 'dollars', currencyCode: 'USD' });
const transaction = aTransaction({ id: 'transaction', amount: 50_000 });
const monthClose = {
  month: '2026-02',
  closedAt: '2026-03-01',
  income: 0,
  expense: -5,
  note: '',
  rollover: false,
};

const finance = {
  ...emptyGuestFinance(),
  accounts: [wallet, dollarWallet],
  transactions: [transaction],
  splits: { transaction: [aSplit({ amount: 40_000 }), aSplit({ amount: 40_000, deletedAt: '2026-03-02' })] },
  budgets: [aBudget()],
  bills: [aBill()],
  subscriptions: [aSubscription({ walletId: 'wallet' })],
  planningPeriods: { '2026-03:b1': 0 },
  planningCloses: { '2026-02': monthClose },
};
const keepsake = { id: 'k', userId: guestOwnerId, photoUri: 'image:0' };
const validPayload = { finance, keepsakes: [keepsake], receipts: [], media: { 'image:0': 'AAAA' } };
const withFinance = (fields: object) => ({ ...validPayload, finance: { ...finance, ...fields } });
const withTransaction = (fields: object) => withFinance({ transactions: [{ ...transaction, ...fields }] });

test('accepts a valid backup', () => {
  expect(validateGuestBackupPayload(validPayload)).toBe(validPayload);
});

test.each<[message: string, ...payloads: unknown[]]>([
  ['Bản sao trên máy không hợp lệ.', null, [], { ...validPayload, media: [] }],
  [
    'Dữ liệu tài chính trong bản sao không hợp lệ.',
    withFinance({ splits: [] }),
    withFinance({ profile: {} }),
  ],
  ['Invalid color scheme', withFinance({ profile: { ...finance.profile, colorSchemeId: 'Đẹp' } })],
  ['Invalid reconciliation history', withFinance({ reconciliationReceipts: [{}] })],
  [
    'Lịch sử tạo hóa đơn trong bản sao không hợp lệ.',
    withFinance({ receiptCreateIds: [''] }),
    withFinance({ receiptCreateIds: Array.from({ length: 50_001 }, String) }),
  ],
  [
    'Danh sách tài chính trong bản sao không hợp lệ.',
    withFinance({ bills: [null] }),
    JSON.parse(JSON.stringify(withTransaction({ id: '__proto__' }))),
  ],
  ['Danh sách tài chính trong bản sao có mã trùng lặp.', withFinance({ accounts: [wallet, wallet] })],
  ['Phương pháp ngân sách trong bản sao không hợp lệ.', withFinance({ planningMethod: 'toString' })],
  [
    'Hạn mức trong bản sao không hợp lệ.',
    withFinance({ planningPeriods: { '2026-03:': 1 } }),
    withFinance({ planningPeriods: { '2026-3:b1': 1 } }),
    withFinance({ planningPeriods: { '2026-03:b1': -1 } }),
  ],
  [
    'Thông tin chốt tháng trong bản sao không hợp lệ.',
    withFinance({ planningCloses: { '2026-02': { ...monthClose, closedAt: '2026-02-31' } } }),
  ],
  ['Ví trong bản sao không hợp lệ.', withFinance({ accounts: [{ ...wallet, openingBalance: 0.5 }] })],
  [
    'Giao dịch trong bản sao không hợp lệ.',
    withTransaction({ accountId: 'constructor' }),
    withTransaction({ amount: 0 }),
  ],
  [
    'Invalid transfer in backup',
    withTransaction({ kind: 'transfer', destinationAccountId: 'dollars' }),
    withTransaction({ kind: 'expense', destinationAccountId: 'dollars' }),
    withTransaction({ kind: 'adjustment' }),
  ],
  ['Hóa đơn trong bản sao không hợp lệ.', withFinance({ bills: [aBill({ title: ' ' })] })],
  [
    'Chi phí định kỳ trong bản sao không hợp lệ.',
    withFinance({ subscriptions: [aSubscription({ cycleMonths: 0 })] }),
  ],
  ['Ngân sách trong bản sao không hợp lệ.', withFinance({ budgets: [aBudget({ categoryId: 'gone' })] })],
  ['Phân bổ trong bản sao không thuộc giao dịch hợp lệ.', withFinance({ splits: { gone: [] } })],
  [
    'Phân bổ danh mục trong bản sao không hợp lệ.',
    withFinance({ splits: { transaction: [aSplit({ categoryId: 'gone' })] } }),
  ],
  [
    'Tổng phân bổ vượt số tiền giao dịch trong bản sao.',
    withFinance({ splits: { transaction: [aSplit({ amount: 50_001 })] } }),
  ],
  ['Kỷ vật trong bản sao không hợp lệ.', { ...validPayload, keepsakes: [{}] }],
  [
    'Kỷ vật hoặc ảnh trong bản sao không hợp lệ.',
    { ...validPayload, keepsakes: [{ ...keepsake, photoUri: undefined }] },
    { ...validPayload, media: {} },
  ],
  [
    'Ảnh hóa đơn không thuộc giao dịch trong bản sao.',
    { ...validPayload, receipts: [{ transactionId: 'gone' }] },
  ],
  [
    'Ảnh hoặc dữ liệu hóa đơn không hợp lệ.',
    { ...validPayload, receipts: [{ transactionId: 'transaction' }] },
  ],
])('rejects a backup with invalid data: %s', (message, ...payloads) => {
  for (const payload of payloads) expect(() => validateGuestBackupPayload(payload)).toThrow(message);
});

test.each([
  ['2024-02-29', true],
  ['2025-02-29', false],
  ['1900-02-29', false],
  ['2024-02-29T23:59:59.123+07:00', true],
  ['2024-02-29T24:00:00Z', false],
  ['2024-02-29T10:00', false],
  ['2024-13-01', false],
  [20240229, false],
])('checks whether a due date is valid: %s', (text, isValid) =>
  expect(validScheduleInstant(text)).toBe(isValid),
);
