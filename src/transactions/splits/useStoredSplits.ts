import { useEffect, useEffectEvent, useState } from 'react';
import type { TransactionSplit } from '@/src/ledger/records';
import { useTransactions } from '@/src/sync/TransactionsProvider';

/** The parts of a transaction as they were when the screen opened: later news must not write over what is being typed. */
export function useStoredSplits(id: string) {
  const { getSplits } = useTransactions();
  const [splits, setSplits] = useState<TransactionSplit[] | null>(null);
  const [failed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const read = useEffectEvent(getSplits);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads them again.
  useEffect(() => {
    let wanted = true;
    read(id).then(
      (stored) => wanted && setSplits(stored),
      () => wanted && setFailed(true),
    );
    return () => {
      wanted = false;
    };
  }, [id, attempt]);

  const readAgain = () => {
    setFailed(false);
    setAttempt(attempt + 1);
  };
  return { splits, failed, readAgain };
}
