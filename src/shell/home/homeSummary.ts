import { activeWallets } from '@/src/ledger/activeWallets';
import { type CurrencyTotal, summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { Account, Profile, Transaction } from '@/src/ledger/records';

/** The balances on the home page. */
export interface HomeSummary {
  displayName: string;
  hidden: boolean;
  wallets: number;
  /** One balance for each currency. Empty if the balances can't be calculated. */
  balances: Pick<CurrencyTotal, 'currency' | 'balance'>[];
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
  const profileFields = { displayName: profile?.displayName ?? '', hidden: profile?.hideBalance ?? false };
  const wallets = activeWallets(accounts).length;
  let balances: HomeSummary['balances'];
  try {
    // The totals don't include archived wallets.
    const { totals } = summarizeCurrencies(accounts, transactions, month, timeZone);
    balances = totals.map(({ currency, balance }) => ({ currency, balance }));
  } catch {
    // If the data is damaged, the home page shows no balances.
    return { ...profileFields, wallets, balances: [] };
  }
  // If there is no wallet, the home page shows a balance of 0.
  if (balances.length === 0) balances = [{ currency: profile?.currencyCode ?? 'VND', balance: 0 }];
  return { ...profileFields, wallets, balances };
}
