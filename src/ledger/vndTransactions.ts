import { memoizeByObject } from './memoizeByObject';
import type { Account, Transaction } from './records';

/** Returns the ids of the wallets with a currency other than VND. */
export const getForeignCurrencyWalletIds = (accounts: Account[]): Set<string> =>
  new Set(accounts.filter(({ currencyCode }) => currencyCode !== 'VND').map(({ id }) => id));

/** Returns only the transactions of VND wallets, because budgets and month totals are calculated in VND. */
export const getVndTransactions = (transactions: Transaction[], accounts: Account[]): Transaction[] =>
  filterVndTransactions(transactions)(accounts);

/** Memoized, so that the filtered list is the same object after each call. */
const filterVndTransactions = memoizeByObject((transactions: Transaction[]) =>
  memoizeByObject((accounts: Account[]) => {
    const foreignWalletIds = getForeignCurrencyWalletIds(accounts);
    return foreignWalletIds.size > 0
      ? transactions.filter(({ accountId }) => !foreignWalletIds.has(accountId))
      : transactions;
  }),
);
