import { createContext, type ReactNode } from 'react';
import { atTheEnd } from '@/src/ledger/recordLists';
import type { Account } from '@/src/ledger/records';
import type { AccountCreateRequest, AccountUpdateRequest } from '@/src/ledger/writeRequests';
import { createOptimisticAccount, restorePendingAccounts } from './optimisticRecords';
import { type Collection, type CollectionLoad, useCollection } from './useCollection';
import { useContainer } from './useContainer';

/** It stays: without it, nobody could tell in which currency its transactions are. */
const archived = (wallet: Account): Account => ({ ...wallet, archived: true, deletedAt: null });

const accounts: CollectionLoad<'accounts', Account, AccountCreateRequest> = {
  record: 'account',
  list: 'accounts',
  fetch: async (api, token) => {
    const { accounts } = await api.listAccounts<{ accounts: Account[] }>(token);
    return { accounts: accounts.map((wallet) => (wallet.deletedAt ? archived(wallet) : wallet)) };
  },
  make: createOptimisticAccount,
  place: atTheEnd,
  withCreated: restorePendingAccounts,
  archived,
  changed: 'Tài khoản đã thay đổi. Hãy tải lại.',
  loadFailed: 'Không tải được danh sách tài khoản.',
};

export type Accounts = Collection<'accounts', Account, AccountCreateRequest, AccountUpdateRequest>;

export const AccountsContext = createContext<Accounts | null>(null);

/** The wallets. One that is made without a connection is there at once. */
export function AccountsProvider({ children }: { children: ReactNode }) {
  return <AccountsContext value={useCollection(accounts)}>{children}</AccountsContext>;
}

export const useAccounts = (): Accounts => useContainer(AccountsContext, 'Accounts');
