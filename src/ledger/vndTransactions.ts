import { memoizeByObject } from './memoizeByObject';
import type { Account, Transaction } from './records';

/** Returns the ids of the wallets with a currency other than VND. */
export const getForeignCurrencyWalletIds = (accounts: Account[]): Set<string> =>
  new Set(accounts.filter(({ currencyCode }) => currencyCode !== 'VND').map(({ id }) => id));

/** Returns only the transactions of VND wallets. Budgets ignore all other currencies. */
export const getVndTransactions = (transactions: Transaction[], accounts: Account[]): Transaction[] =>
  filterVndTransactions(transactions)(accounts);

/** Memoized: the same list of transactions always returns the same result. */
const filterVndTransactions = memoizeByObject((transactions: Transaction[]) =>
  memoizeByObject((accounts: Account[]) => {
    const foreignWalletIds = getForeignCurrencyWalletIds(accounts);
    return foreignWalletIds.size > 0
      ? transactions.filter(({ accountId }) => !foreignWalletIds.has(accountId))
      : transactions;
  }),
);
