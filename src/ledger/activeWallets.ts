import type { Account } from './records';

/** Returns the wallets that the user can choose, without archived and deleted ones. */
export const activeWallets = (accounts: Account[]): Account[] =>
  accounts.filter(({ archived, deletedAt }) => !archived && !deletedAt);
