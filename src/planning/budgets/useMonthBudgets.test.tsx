import { renderHook, waitFor } from '@testing-library/react-native';
import { useEffect } from 'react';
import { emptyGuestFinance } from '@/src/ledger/guestFinance';
import { ApiError } from '@/src/session/apiClient';
import { aBudget, aSplit, aTransaction } from '@/testing/records';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { useMonthBudgets } from './useMonthBudgets';

jest.mock('expo-router', () => ({
  useFocusEffect: (effect: () => void) => mockUseEffect(effect, [effect]),
}));
const mockUseEffect = useEffect;
const mockApi = { getPlanning: jest.fn(), listTransactionSplitsByIds: jest.fn() };
jest.mock('@/src/session/tandryApi', () => ({
  get tandryApi() {
    return mockApi;
  },
}));
const mockRecords = {
  loaded: true,
  accounts: [],
  transactions: [aTransaction({ id: 'shopping', categoryId: 'food', amount: 900 })],
  budgets: [
    aBudget({ id: 'food', categoryId: 'food', defaultLimit: 4000 }),
    aBudget({ id: 'home', categoryId: 'home', defaultLimit: 1000 }),
  ],
};
jest.mock('@/src/sync/AccountsProvider', () => ({ useAccounts: () => mockRecords }));
jest.mock('@/src/sync/TransactionsProvider', () => ({ useTransactions: () => mockRecords }));
jest.mock('@/src/sync/BudgetsProvider', () => ({ useBudgets: () => mockRecords }));
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({}) }));
const mockFinance = { data: emptyGuestFinance() };
jest.mock('@/src/sync/GuestFinanceProvider', () => ({ useGuestFinance: () => mockFinance }));

const renderMonthBudgets = () =>
  renderHook(() => useMonthBudgets('2026-03'), {
    wrapper: ({ children }) => <WithAuth session={createSession(lanId)}>{children}</WithAuth>,
  });

test('calculates how much of each budget was spent in a month', async () => {
  const splits = [
    aSplit({ transactionId: 'shopping', categoryId: 'food', amount: 100 }),
    aSplit({ transactionId: 'shopping', categoryId: 'home', amount: 800 }),
  ];
  const periods = [{ budgetId: 'food', month: '2026-03', limit: 500, carriedAmount: 0 }];
  mockApi.getPlanning.mockResolvedValue({ method: 'simple', periods, close: null });
  mockApi.listTransactionSplitsByIds.mockResolvedValue({ splits });
  const { result } = await renderMonthBudgets();
  const usages = () => result.current.budgets.map(({ limit, spent, percent }) => [limit, spent, percent]);
  await waitFor(() => expect(result.current.loading).toBe(false));
  expect(usages()).toEqual([
    [500, 100, 20],
    [1000, 800, 80],
  ]);
  expect(result.current.errorMessageKeys).toEqual([]);
});

test('shows the spending as unknown if data can’t be loaded', async () => {
  mockApi.getPlanning.mockResolvedValue({ method: 'simple', periods: [], close: null });
  mockRecords.transactions = mockRecords.transactions.map((transaction) => ({ ...transaction }));
  mockApi.listTransactionSplitsByIds.mockRejectedValue(new ApiError('No connection', 0));
  const { result } = await renderMonthBudgets();
  await waitFor(() => expect(result.current.errorMessageKeys).toEqual(['splitsFailed']));
  expect(result.current.budgets).toMatchObject(Array(2).fill({ spent: null, percent: null }));
});

test('uses the default limits if the month’s limits can’t be loaded', async () => {
  mockApi.getPlanning.mockRejectedValue(new ApiError('No connection', 0));
  // This makes the app load the category splits again.
  mockRecords.transactions = mockRecords.transactions.map((transaction) => ({ ...transaction }));
  mockApi.listTransactionSplitsByIds.mockResolvedValue({ splits: [] });
  const { result } = await renderMonthBudgets();
  await waitFor(() => expect(result.current.errorMessageKeys).toEqual(['periodFailed']));
  expect(result.current.budgets.map(({ limit, spent }) => [limit, spent])).toEqual([
    [4000, 900],
    [1000, 0],
  ]);
});
