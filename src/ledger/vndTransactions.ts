import { memoizeByObject } from './memoizeByObject';
import type { Account, Transaction } from './records';

/** Wallets that are known to hold another currency. One that is gone is not listed any more: as good as all held dong. */
export const foreignCurrencyWalletIds = (accounts: Account[]): Set<string> =>
  new Set(accounts.filter(({ currencyCode }) => currencyCode !== 'VND').map(({ id }) => id));

/**
 * Pockets and months are counted in dong: what went through a foreign wallet is no part of them. Without such a wallet
 * it is the very same list.
 */
export const vndTransactions = (transactions: Transaction[], accounts: Account[]): Transaction[] =>
  listsInDong(transactions)(accounts);

/** Kept, so that the months of such a list are told apart once too. */
const listsInDong = memoizeByObject((transactions: Transaction[]) =>
  memoizeByObject((accounts: Account[]) => {
    const foreign = foreignCurrencyWalletIds(accounts);
    return foreign.size > 0 ? transactions.filter(({ accountId }) => !foreign.has(accountId)) : transactions;
  }),
);
