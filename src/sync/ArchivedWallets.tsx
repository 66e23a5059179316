import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import type { Account, Transaction } from '@/src/ledger/records';
import { AccountsContext, useAccounts } from './AccountsProvider';
import { newRecord } from './collectionRules';
import type { Known } from './useCollection';

interface ArchivedWalletsProps extends Known {
  entries: Transaction[];
  children: ReactNode;
}

/**
 * A server may leave wallets out of its list once they are archived. So a wallet that entries name and a complete list
 * lacks is one of those. Its currency is known where all others share one.
 */
export function ArchivedWallets({ entries, known, children }: ArchivedWalletsProps) {
  const listed = useAccounts();
  const { t } = useTranslation('common');
  const name = t('Ví đã lưu trữ');

  const { accounts } = listed;
  const complete = listed.known && known;
  const missing = useMemo(() => {
    const ids = new Set(complete ? entries.map(({ accountId }) => accountId) : []);
    for (const { id } of accounts) ids.delete(id);
    return [...ids].sort().join();
  }, [complete, accounts, entries]);

  const whole = useMemo(() => {
    const [currencyCode, ...others] = new Set(accounts.map((wallet) => wallet.currencyCode));
    if (!missing || !currencyCode || others.length > 0) return listed;
    const wallets = missing.split(',').map((id): Account => {
      const told = { name, kind: 'other', currencyCode, openingBalance: 0, archived: true } as const;
      return { id, ...told, ...newRecord('') };
    });
    return { ...listed, accounts: [...accounts, ...wallets] };
  }, [listed, accounts, missing, name]);
  return <AccountsContext value={whole}>{children}</AccountsContext>;
}
