import { useMemo } from 'react';
import { type TransactionsContextValue, useTransactions } from './TransactionsProvider';

export type TransactionHistory = Pick<
  TransactionsContextValue,
  'transactions' | 'loading' | 'error' | 'refresh'
>;

/** Returns all transactions, for components that don't change them. */
export function useTransactionHistory(): TransactionHistory {
  const { transactions, loading, error, refresh } = useTransactions();
  return useMemo(() => ({ transactions, loading, error, refresh }), [transactions, loading, error, refresh]);
}
