import { activeWallets } from '@/src/ledger/activeWallets';
import { type CurrencyTotal, summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { Account, Profile, Transaction } from '@/src/ledger/records';

/** What home shows of all the money. It doesn't depend on the day, so it can be kept for the next start. */
export interface HomeSummary {
  displayName: string;
  hidden: boolean;
  wallets: number;
  /** One a currency; none when some record makes a sum impossible. */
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
  const told = { displayName: profile?.displayName ?? '', hidden: profile?.hideBalance ?? false };
  const wallets = activeWallets(accounts).length;
  let balances: HomeSummary['balances'];
  try {
    // What is in none of these wallets lies in an archived one: it was put away on purpose.
    const { totals } = summarizeCurrencies(accounts, transactions, month, timeZone);
    balances = totals.map(({ currency, balance }) => ({ currency, balance }));
  } catch {
    // The rest of home goes on without it.
    return { ...told, wallets, balances: [] };
  }
  // Somebody without a wallet has nothing in their own currency.
  if (balances.length === 0) balances = [{ currency: profile?.currencyCode ?? 'VND', balance: 0 }];
  return { ...told, wallets, balances };
}
