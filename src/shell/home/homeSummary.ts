import { activeWallets } from '@/src/ledger/activeWallets';
import { type CurrencySummary, type CurrencyTotal, summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { Account, Profile, Transaction } from '@/src/ledger/records';

/** What home shows of all the money. It doesn't depend on the day, so it can be kept for the next start. */
export interface HomeSummary {
  displayName: string;
  hidden: boolean;
  wallets: number;
  /** One a currency; none when some record makes a sum impossible. */
  balances: Pick<CurrencyTotal, 'currency' | 'balance'>[];
  /** Some records are in no balance. */
  incomplete: boolean;
}

export interface HomeRecords {
  profile: Profile | null;
  accounts: Account[];
  transactions: Transaction[];
}

export function summarizeHome(
  { profile, accounts, transactions }: HomeRecords,
  month: string,
  timeZone: string,
): HomeSummary {
  const told = { displayName: profile?.displayName ?? '', hidden: profile?.hideBalance ?? false };
  const wallets = activeWallets(accounts).length;
  let summary: CurrencySummary;
  try {
    summary = summarizeCurrencies(accounts, transactions, month, timeZone);
  } catch {
    // The rest of home goes on without it.
    return { ...told, wallets, balances: [], incomplete: true };
  }
  const uncounted = new Set(summary.unscopedTransactionIds);
  const archived = new Set(accounts.flatMap((wallet) => (wallet.archived ? wallet.id : [])));
  const balances = summary.totals.map(({ currency, balance }) => ({ currency, balance }));
  return {
    ...told,
    wallets,
    // Somebody without a wallet has nothing in their own currency.
    balances: balances.length > 0 ? balances : [{ currency: profile?.currencyCode ?? 'VND', balance: 0 }],
    // What is in an archived wallet was put away on purpose.
    incomplete: transactions.some(({ id, accountId }) => uncounted.has(id) && !archived.has(accountId)),
  };
}
