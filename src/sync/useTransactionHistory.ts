import { useMemo } from 'react';
import { type TransactionsContextValue, useTransactions } from './TransactionsProvider';

export type TransactionHistory = Pick<
  TransactionsContextValue,
  'transactions' | 'loading' | 'error' | 'refresh'
>;

/** Returns the transactions without the functions that change them. */
export function useTransactionHistory(): TransactionHistory {
  const { transactions, loading, error, refresh } = useTransactions();
  return useMemo(() => ({ transactions, loading, error, refresh }), [transactions, loading, error, refresh]);
}
