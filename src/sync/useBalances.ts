import { useMemo } from 'react';
import { type CurrencySummary, summarizeCurrencies } from '@/src/ledger/currencySummary';
import { useAccounts } from './AccountsProvider';
import { useTransactions } from './TransactionsProvider';
import { useSumsKnown } from './useSumsKnown';

/** What is in the wallets. Null while it isn't known, and when some record makes a sum impossible. */
export function useBalances(): Pick<CurrencySummary, 'totals' | 'walletBalances'> | null {
  const { accounts } = useAccounts();
  const { transactions } = useTransactions();
  const known = useSumsKnown();
  return useMemo(() => {
    if (!known) return null;
    try {
      // A balance is the same in every month and zone.
      return summarizeCurrencies(accounts, transactions, '2000-01', 'UTC');
    } catch {
      return null;
    }
  }, [known, accounts, transactions]);
}
