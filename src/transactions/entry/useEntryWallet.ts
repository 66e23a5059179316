import { useState } from 'react';
import { activeWallets } from '@/src/ledger/activeWallets';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useCurrentId } from '@/src/sync/queue/currentId';

/**
 * The wallet of a new entry: the wished one, else the first. From then on only the person changes it: when it goes away
 * while the form is open, no other takes its place. What was read from a receipt is in dong, and so is its wallet.
 */
export function useEntryWallet(wishedId: string, { inDong }: { inDong: boolean }) {
  const { accounts, known, loading } = useAccounts();
  const wallets = activeWallets(accounts);
  const [chosenId, choose] = useState<string | null>(null);
  const offered = inDong ? wallets.filter(({ currencyCode }) => currencyCode === 'VND') : wallets;

  /** Nobody can tell whether there are none, or only these. */
  const unknown = !known && (loading || offered.length === 0);

  const id = useCurrentId(chosenId ?? wishedId);
  const wallet = offered.find((other) => other.id === id) ?? (chosenId === null ? offered[0] : undefined);
  if (chosenId === null && wallet && !unknown) choose(wallet.id);

  return {
    wallet,
    /** What was chosen, be it there or not. */
    chosenId,
    offered,
    unknown,
    choose,
    lacksDong: inDong && wallets.length > 0 && offered.length === 0,
  };
}
