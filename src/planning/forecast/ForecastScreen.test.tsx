/*
 * Renders the home card and the full forecast screen against mocked providers and settings, and
 * checks the texts a user would see. The mocked hooks read `mockRecords` each time they are
 * called, so a test changes the records first and then calls `open`. The clock, the settings reply
 * and the records are set up again before each test. By default, the cash account loses 10,000 a
 * day, and the expected risk days follow from that.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { setForeground } from '@/testing/platform/device';
import { aBill, anAccount, aProfile, aTransaction } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, WithAuth } from '@/testing/WithAuth';
import { ForecastScreen } from './ForecastScreen';
import { HomeForecastCard } from './HomeForecastCard';

/**
 * Jest moves `jest.mock` calls above the imports and lets their factories use outer variables only
 * if the names start with `mock`. The factories read these variables inside functions, because the
 * constants are not yet assigned when the imports run.
 */
const mockRouter = { push: jest.fn(), replace: jest.fn(), canGoBack: () => false };
jest.mock('expo-router', () => ({ useRouter: () => mockRouter, usePathname: () => '/forecast' }));
const mockSettings = jest.fn();
jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: { forecastSettings: (...args: unknown[]) => mockSettings(...args) },
}));

const refresh = jest.fn(async () => {});
const loaded = { loading: false, error: null as string | null, refresh };
const cash = anAccount({ id: 'cash', openingBalance: 620_000 });
/** Creates one expense for each day. The last one is on `lastDay`. */
const expenses = (lastDay: string, days: number) =>
  Array.from({ length: days }, (_, daysBefore) => {
    // 05:00 UTC falls on the same calendar day in UTC and in UTC+7. Each step back subtracts
    // 86,400,000 ms, which is one day.
    const time = Date.parse(`${lastDay}T05:00:00.000Z`) - daysBefore * 86_400_000;
    return aTransaction({ accountId: 'cash', amount: 10_000, occurredAt: new Date(time).toISOString() });
  });
/**
 * Builds new containers and arrays on each call, so a test can assign or push without changing the
 * next test's data. `[aBill()].slice(1)` is an empty list that still has the bill type, which lets
 * a test assign bills later.
 */
const createRecords = () => ({
  accounts: { ...loaded, accounts: [cash] },
  transactions: { ...loaded, transactions: expenses('2026-05-12', 60) },
  bills: { bills: [aBill()].slice(1) },
  profile: { profile: aProfile() },
});
let mockRecords = createRecords();
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({}) }));
jest.mock('@/src/sync/AccountsProvider', () => ({ useAccounts: () => mockRecords.accounts }));
jest.mock('@/src/sync/TransactionsProvider', () => ({ useTransactions: () => mockRecords.transactions }));
jest.mock('@/src/sync/BillsProvider', () => ({ useBills: () => mockRecords.bills }));
jest.mock('@/src/sync/ProfileProvider', () => ({ useProfile: () => mockRecords.profile }));

const reply = { enabled: true, scenario: true, minHistoryDays: 14, lookbackMonths: 3 };
let userCount = 0;
/** Each test needs a new user, because the settings are cached for each user. */
const open = (element: ReactElement, user = `user-${++userCount}`) =>
  renderScreen(<WithAuth session={createSession(user)}>{element}</WithAuth>);

beforeEach(() => {
  // The two functions in `doNotFake` stay real, so callbacks queued through them run without
  // advancing the fake clock.
  jest.useFakeTimers({
    now: new Date('2026-05-12T08:00:00.000Z'),
    doNotFake: ['queueMicrotask', 'setImmediate'],
  });
  // This clears the recorded calls but keeps mocked results, so the normal settings reply must be
  // set again after a test that replaced it.
  jest.clearAllMocks();
  mockSettings.mockResolvedValue(reply);
  mockRecords = createRecords();
});
afterEach(() => jest.useRealTimers());

// Each row has a name, the expected text and a change that runs before rendering. In the first
// row, 620,000 minus 60 expenses of 10,000 leaves 20,000. At 10,000 a day, that is 0 on 14/05 and
// below zero on 15/05, so a balance of exactly 0 is not yet negative.
test.each<[string, string, () => unknown]>([
  ['the balance may become negative', 'Dự báo số dư âm từ 15/05', () => {}],
  [
    'too few days have transactions',
    'Ghi chép thêm 3 ngày nữa để TanDry dự báo số dư cuối tháng.',
    () => (mockRecords.transactions.transactions = expenses('2026-05-12', 12)),
  ],
  [
    'no earlier month has transactions',
    'TanDry cần ít nhất một tháng trước có ghi chép để so sánh. Hãy tiếp tục ghi chép, dự báo sẽ tự xuất hiện.',
    () => (mockRecords.transactions.transactions = expenses('2026-05-12', 20)),
  ],
  [
    'a list can’t be loaded',
    'Chưa tính được dự báo. Hãy kiểm tra lại dữ liệu ví và giao dịch.',
    () => (mockRecords.accounts.error = 'Không tải được danh sách tài khoản.'),
  ],
  [
    'a transaction is invalid',
    'Chưa tính được dự báo. Hãy kiểm tra lại dữ liệu ví và giao dịch.',
    () => mockRecords.transactions.transactions.push(aTransaction({ amount: 0.5 })),
  ],
  [
    'the settings are invalid',
    'Đăng nhập để xem dự báo',
    () => mockSettings.mockResolvedValue({ ...reply, lookbackMonths: 12 }),
  ],
])('shows the forecast status on the home screen: %s', async (_, text, change) => {
  change();
  await open(<HomeForecastCard />);
  await screen.findByText(text);
});

// The balance is 2,000,000 − 600,000 = 1,400,000. The overdue bill and the one due on 31/05 count,
// so 1,000,000 + 400,000 just fits and one more đồng does not. The paid bill and the one due on
// 01/06 must stay out of the sum.
test.each([
  ['just enough money', 400_000, 'Đủ tiền đến cuối tháng'],
  ['not enough money', 400_001, 'Có thể thiếu tiền trả 1.400.001 ₫ hóa đơn'],
])('shows whether the user can pay all bills: %s', async (_, amount, text) => {
  mockRecords.accounts.accounts = [{ ...cash, openingBalance: 2_000_000 }];
  mockRecords.bills.bills = [
    aBill({ amount: 1_000_000, dueAt: '2026-04-28T05:00:00.000Z', status: 'overdue' }),
    aBill({ amount, dueAt: '2026-05-31T05:00:00.000Z' }),
    aBill({ amount: 3_000_000, dueAt: '2026-05-20T05:00:00.000Z', status: 'paid' }),
    aBill({ amount: 3_000_000, dueAt: '2026-06-01T05:00:00.000Z' }),
  ];
  await open(<HomeForecastCard />);
  await screen.findByText(text);
});

test('updates the forecast when the user returns to the app', async () => {
  await open(<HomeForecastCard />);
  await screen.findByText('Dự báo số dư âm từ 15/05');
  // No expenses were added after 12/05, so 20,000 is still left on 17/05 and the balance drops
  // below zero three days later, on 20/05.
  jest.setSystemTime(new Date('2026-05-17T08:00:00.000Z'));
  await act(() => setForeground(true));
  screen.getByText('Dự báo số dư âm từ 20/05');
});

test('uses the old forecast settings if new ones can’t be loaded', async () => {
  const { unmount } = await open(<HomeForecastCard />, 'lan');
  await screen.findByText('Cuối tháng còn khoảng');
  await unmount();
  mockSettings.mockRejectedValue(new Error('No connection'));
  await open(<ForecastScreen />, 'lan');
  // `getByText` doesn't wait, so the cached settings must already be in use when rendering
  // finishes.
  screen.getByText('SỐ DƯ DỰ KIẾN NGÀY 31/05');
});

test('shows the amount 0 without a plus or minus sign', async () => {
  jest.setSystemTime(new Date('2026-05-31T08:00:00.000Z'));
  const { unmount } = await open(<ForecastScreen />);
  // Waiting for this tile first keeps the next check from passing on a screen that is still
  // loading.
  await screen.findByText('Chi tiêu dự kiến còn lại');
  expect(screen.queryAllByText(/^[−+]0/)).toEqual([]);
  await unmount();
  // These 26 days start on 06/05, so no earlier month has records. The 26 recorded days must be
  // shown as 14 of 14.
  mockRecords.transactions.transactions = expenses('2026-05-31', 26);
  await open(<ForecastScreen />);
  await screen.findByLabelText('Đã có 14/14 ngày ghi chép');
});

// Counting back from 12/05, 60 days reach 14/03 and cover all of April, while 30 days reach only
// 13/04.
test.each([
  ['60 days', 60, 1],
  ['30 days', 30, 0],
])('shows the typical spending only after a full month (%s of records)', async (_, days, typicalCount) => {
  mockRecords.transactions.transactions = expenses('2026-05-12', days);
  await open(<ForecastScreen />);
  await screen.findByText('Đã chi đến nay');
  expect(screen.queryAllByText('Thường lệ cùng thời điểm')).toHaveLength(typicalCount);
});

test('lets the user switch between currencies', async () => {
  mockRecords.accounts.accounts = [cash, anAccount({ id: 'dollars', currencyCode: 'USD' })];
  await open(<ForecastScreen />);
  await fireEvent.changeText(await screen.findByLabelText('Số tiền dự định chi'), '5000');
  await screen.findByText(/^Sau khi mua/);
  await fireEvent.press(screen.getByRole('radio', { name: 'USD' }));
  // The dollar account has no transactions, so this currency shows the placeholder, which must
  // still contain the currency picker.
  screen.getByText('Cần thêm dữ liệu để dự báo');
  await fireEvent.press(screen.getByRole('radio', { name: 'VND' }));
  expect(screen.getByLabelText('Số tiền dự định chi').props.value).toBe('');
});
