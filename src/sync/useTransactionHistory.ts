import { useMemo } from 'react';
import { type Transactions, useTransactions } from './TransactionsProvider';

export type TransactionHistory = Pick<Transactions, 'transactions' | 'loading' | 'error' | 'refresh'>;

/** The transactions, for those who only read them. */
export function useTransactionHistory(): TransactionHistory {
  const { transactions, loading, error, refresh } = useTransactions();
  return useMemo(() => ({ transactions, loading, error, refresh }), [transactions, loading, error, refresh]);
}
