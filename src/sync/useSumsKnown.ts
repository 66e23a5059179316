import { useAccounts } from './AccountsProvider';
import { useTransactions } from './TransactionsProvider';

/** Whether the wallets and the entries are both whole. Until then any sum of them would be made up. */
export function useSumsKnown(): boolean {
  const wallets = useAccounts();
  const entries = useTransactions();
  return wallets.known && entries.known;
}
