import { renderHook } from '@testing-library/react-native';
import { AppAppearanceProvider } from '@/src/design/appearance';
import type { Subscription } from '@/src/ledger/records';
import { aBudget, aSubscription, aTransaction } from '@/testing/records';
import { useReminders } from './useReminders';

const mockNone: never[] = [];
const mockBudgets = [aBudget({ id: 'food', categoryId: 'food', defaultLimit: 100_000 })];
const mockTransactions = [aTransaction({ amount: 90_000, categoryId: 'food' })];
let mockSubscriptions = mockNone as Subscription[];
let mockLoading = { history: false, splits: false };
jest.mock('@/src/sync/BillsProvider', () => ({ useBills: () => ({ bills: mockNone }) }));
jest.mock('@/src/sync/SubscriptionsProvider', () => ({
  useSubscriptions: () => ({ subscriptions: mockSubscriptions }),
}));
jest.mock('@/src/sync/BudgetsProvider', () => ({ useBudgets: () => ({ budgets: mockBudgets }) }));
jest.mock('@/src/sync/useTransactionHistory', () => ({
  useTransactionHistory: () => ({
    transactions: mockTransactions,
    loading: mockLoading.history,
    error: null,
  }),
}));
jest.mock('@/src/sync/useSpendingSplits', () => ({
  useSpendingSplits: () => ({ splits: mockNone, loading: mockLoading.splits, error: null }),
}));
jest.mock('@/src/planning/budgets/useBudgetUsage', () => ({ useVndTransactions: () => mockTransactions }));
jest.mock('./useReminderPeriods', () => ({
  useReminderPeriods: () => ({ periodsReady: true, periodLimits: new Map() }),
}));

test.each([
  [1, 'all records are loaded', { history: false, splits: false }],
  [0, 'the transactions are still loading', { history: true, splits: false }],
  [0, 'the splits are still loading', { history: false, splits: true }],
])(
  'shows budget warnings only after all data is loaded: %i warnings if %s',
  async (warningCount, _, loading) => {
    mockLoading = loading;
    jest.useFakeTimers({ now: new Date(mockTransactions[0]!.occurredAt) });
    const { result } = await renderHook(() => useReminders(mockNone), { wrapper: AppAppearanceProvider });
    jest.useRealTimers();
    expect(result.current.reminders).toHaveLength(warningCount);
  },
);

test('plans a reminder for the next subscription payment', async () => {
  mockSubscriptions = [aSubscription({ nextDueAt: '2026-03-15T05:00:00.000Z', alertDays: 3 })];
  jest.useFakeTimers({ now: new Date('2026-03-12T10:00:00+07:00') });
  const { result } = await renderHook(() => useReminders(mockNone), { wrapper: AppAppearanceProvider });
  jest.useRealTimers();
  const notifyTimes = result.current.reminders.flatMap(({ notifyAt }) => notifyAt ?? []);
  expect(notifyTimes).toEqual([Date.parse('2026-04-12T09:00:00+07:00')]);
});
