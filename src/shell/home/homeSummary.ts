import { activeWallets } from '@/src/ledger/activeWallets';
import { type CurrencyTotal, summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { Account, Profile, Transaction } from '@/src/ledger/records';

/** The balances on the home page. They are stored, so that the next start can show them immediately. */
export interface HomeSummary {
  displayName: string;
  hidden: boolean;
  wallets: number;
  /** One balance for each currency. Empty if a damaged record makes the calculation impossible. */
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
    // If a damaged record makes the calculation impossible, the home page shows no balances.
    return { ...profileFields, wallets, balances: [] };
  }
  // Without a wallet, the balance is 0 in the user's main currency.
  if (balances.length === 0) balances = [{ currency: profile?.currencyCode ?? 'VND', balance: 0 }];
  return { ...profileFields, wallets, balances };
}
