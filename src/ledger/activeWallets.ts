import type { Account } from './records';

/** The wallets that somebody uses. Archived ones only give their name and currency to what was recorded in them. */
export const activeWallets = (accounts: Account[]): Account[] =>
  accounts.filter(({ archived, deletedAt }) => !archived && !deletedAt);
