import { useMemo } from 'react';
import { type CurrencySummary, summarizeCurrencies } from '@/src/ledger/currencySummary';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';

/** What is in the wallets. Null while it isn't known, and when some record makes a sum impossible. */
export function useBalances(): Pick<CurrencySummary, 'totals' | 'walletBalances'> | null {
  const { accounts, loading: accountsLoading } = useAccounts();
  const { transactions, loading: transactionsLoading } = useTransactions();
  // Wallets without their transactions would show a wrong balance.
  const arriving =
    (accountsLoading && accounts.length === 0) || (transactionsLoading && transactions.length === 0);
  return useMemo(() => {
    if (arriving) return null;
    try {
      // A balance is the same in every month and zone.
      return summarizeCurrencies(accounts, transactions, '2000-01', 'UTC');
    } catch {
      return null;
    }
  }, [arriving, accounts, transactions]);
}
