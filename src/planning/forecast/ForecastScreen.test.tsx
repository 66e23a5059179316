import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { moveToForeground } from '@/testing/platform/device';
import { aBill, anAccount, aProfile, aTransaction } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, WithAuth } from '@/testing/WithAuth';
import { ForecastScreen } from './ForecastScreen';
import { HomeForecastCard } from './HomeForecastCard';

const mockRouter = { push: jest.fn(), replace: jest.fn(), canGoBack: () => false };
jest.mock('expo-router', () => ({ useRouter: () => mockRouter, usePathname: () => '/forecast' }));
const mockSettings = jest.fn();
jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: { forecastSettings: (...args: unknown[]) => mockSettings(...args) },
}));

const refresh = jest.fn(async () => {});
const loaded = { loading: false, error: null as string | null, refresh };
const cash = anAccount({ id: 'cash', openingBalance: 620_000 });
/** An expense on each of so many days up to a day. */
const expenses = (until: string, days: number) =>
  Array.from({ length: days }, (_, back) => {
    const time = Date.parse(`${until}T05:00:00.000Z`) - back * 86_400_000;
    return aTransaction({ accountId: 'cash', amount: 10_000, occurredAt: new Date(time).toISOString() });
  });
const life = () => ({
  accounts: { ...loaded, accounts: [cash] },
  transactions: { ...loaded, transactions: expenses('2026-05-12', 60) },
  bills: { bills: [aBill()].slice(1) },
  profile: { profile: aProfile() },
});
let mockLife = life();
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({}) }));
jest.mock('@/src/sync/AccountsProvider', () => ({ useAccounts: () => mockLife.accounts }));
jest.mock('@/src/sync/TransactionsProvider', () => ({ useTransactions: () => mockLife.transactions }));
jest.mock('@/src/sync/BillsProvider', () => ({ useBills: () => mockLife.bills }));
jest.mock('@/src/sync/ProfileProvider', () => ({ useProfile: () => mockLife.profile }));

const reply = { enabled: true, scenario: true, minHistoryDays: 14, lookbackMonths: 3 };
let people = 0;
/** Somebody new each time: settings are remembered by person. */
const open = (element: ReactElement, user = `person-${++people}`) =>
  renderScreen(<WithAuth session={createSession(user)}>{element}</WithAuth>);

beforeEach(() => {
  jest.useFakeTimers({
    now: new Date('2026-05-12T08:00:00.000Z'),
    doNotFake: ['queueMicrotask', 'setImmediate'],
  });
  jest.clearAllMocks();
  mockSettings.mockResolvedValue(reply);
  mockLife = life();
});
afterEach(() => jest.useRealTimers());

test.each<[string, string, () => unknown]>([
  ['of a month that goes below zero', 'Dự báo số dư âm từ 15/05', () => {}],
  [
    'with too few days',
    'Ghi chép thêm 3 ngày nữa để TanDry dự báo số dư cuối tháng.',
    () => (mockLife.transactions.transactions = expenses('2026-05-12', 12)),
  ],
  [
    'without an earlier month',
    'TanDry cần ít nhất một tháng trước có ghi chép để so sánh. Hãy tiếp tục ghi chép, dự báo sẽ tự xuất hiện.',
    () => (mockLife.transactions.transactions = expenses('2026-05-12', 20)),
  ],
  [
    'when a list could not be loaded',
    'Chưa tính được dự báo. Hãy kiểm tra lại dữ liệu ví và giao dịch.',
    () => (mockLife.accounts.error = 'Không tải được danh sách tài khoản.'),
  ],
  [
    'when a record makes no sense',
    'Chưa tính được dự báo. Hãy kiểm tra lại dữ liệu ví và giao dịch.',
    () => mockLife.transactions.transactions.push(aTransaction({ amount: 0.5 })),
  ],
  [
    'with settings that nobody can read',
    'Đăng nhập để xem dự báo',
    () => mockSettings.mockResolvedValue({ ...reply, lookbackMonths: 12 }),
  ],
])('the card on home %s says "%s"', async (_, text, change) => {
  change();
  await open(<HomeForecastCard />);
  await screen.findByText(text);
});

test.each([
  ['all that is left', 400_000, 'Đủ tiền đến cuối tháng'],
  ['more than that', 400_001, 'Có thể thiếu tiền trả 1.400.001 ₫ hóa đơn'],
])('with a late bill, and one of this month that takes %s, home says "%3$s"', async (_, amount, text) => {
  mockLife.accounts.accounts = [{ ...cash, openingBalance: 2_000_000 }];
  mockLife.bills.bills = [
    aBill({ amount: 1_000_000, dueAt: '2026-04-28T05:00:00.000Z', status: 'overdue' }),
    aBill({ amount, dueAt: '2026-05-31T05:00:00.000Z' }),
    aBill({ amount: 3_000_000, dueAt: '2026-05-20T05:00:00.000Z', status: 'paid' }),
    aBill({ amount: 3_000_000, dueAt: '2026-06-01T05:00:00.000Z' }),
  ];
  await open(<HomeForecastCard />);
  await screen.findByText(text);
});

test('the day moves on when the person comes back to the app', async () => {
  await open(<HomeForecastCard />);
  await screen.findByText('Dự báo số dư âm từ 15/05');
  jest.setSystemTime(new Date('2026-05-17T08:00:00.000Z'));
  await act(() => moveToForeground(true));
  screen.getByText('Dự báo số dư âm từ 20/05');
});

test('settings that came once serve for as long as the app runs', async () => {
  const { unmount } = await open(<HomeForecastCard />, 'lan');
  await screen.findByText('Cuối tháng còn khoảng');
  await unmount();
  mockSettings.mockRejectedValue(new Error('No connection'));
  await open(<ForecastScreen />, 'lan');
  screen.getByText('SỐ DƯ DỰ KIẾN NGÀY 31/05');
});

test('on the last day nothing is left to come, and more days than needed are enough', async () => {
  jest.setSystemTime(new Date('2026-05-31T08:00:00.000Z'));
  const { unmount } = await open(<ForecastScreen />);
  await screen.findByText('Chi tiêu dự kiến còn lại');
  expect(screen.queryAllByText(/^[−+]0/)).toEqual([]);
  await unmount();
  mockLife.transactions.transactions = expenses('2026-05-31', 26);
  await open(<ForecastScreen />);
  await screen.findByLabelText('Đã có 14/14 ngày ghi chép');
});

test.each([
  ['before', 60, 1],
  ['in the middle of', 30, 0],
])('somebody who began %s last month: %i days make %i usual month', async (_, days, usual) => {
  mockLife.transactions.transactions = expenses('2026-05-12', days);
  await open(<ForecastScreen />);
  await screen.findByText('Đã chi đến nay');
  expect(screen.queryAllByText('Thường lệ cùng thời điểm')).toHaveLength(usual);
});

test('from a currency with too few records there is a way back', async () => {
  mockLife.accounts.accounts = [cash, anAccount({ id: 'dollars', currencyCode: 'USD' })];
  await open(<ForecastScreen />);
  await fireEvent.changeText(await screen.findByLabelText('Số tiền dự định chi'), '5000');
  await screen.findByText(/^Sau khi mua/);
  await fireEvent.press(screen.getByRole('radio', { name: 'USD' }));
  screen.getByText('Cần thêm dữ liệu để dự báo');
  await fireEvent.press(screen.getByRole('radio', { name: 'VND' }));
  expect(screen.getByLabelText('Số tiền dự định chi').props.value).toBe('');
});
