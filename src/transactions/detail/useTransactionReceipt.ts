import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type { CloudReceipt } from '@/src/receipts/library/cloudReceipt';
import {
  recallReceipt,
  recallTransactionReceipt,
  rememberReceipt,
} from '@/src/receipts/library/receiptMemory';
import { useGuestReceipt } from '@/src/receipts/library/useGuestReceipt';
import { useReceiptPhoto } from '@/src/receipts/library/useReceiptPhoto';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';

export type TransactionReceipt = ReturnType<typeof useTransactionReceipt>;

/** The receipt of a transaction with its photo, from the account or from the device. */
export function useTransactionReceipt(transactionId: string) {
  const { session, localMode } = useAuth();
  const owner = session?.user.id ?? null;
  const { stored, asking, learn } = useStoredReceipt(owner, transactionId);
  const { receipt: kept, photoUri, unreadable } = useGuestReceipt(localMode ? transactionId : null);
  const photo = useReceiptPhoto({ owner, path: stored?.storagePath, uri: photoUri });
  const items = kept?.lineItems.map((item, index) => ({ ...item, id: `${index} ${item.name}` }));
  return {
    exists: stored !== null || kept !== null,
    /** As the account has it; null in device-only mode. */
    stored,
    /** The latest copy is on its way. */
    asking,
    learn,
    /** The device has a receipt that it can't open. */
    unreadable,
    photo: { ...photo, loading: photo.loading || (asking && stored !== null && !stored.storagePath) },
    items: items ?? stored?.lineItems ?? [],
    text: (kept ?? stored)?.rawText ?? null,
  };
}

/** Shows at once what was seen before, and asks the server for the latest copy. */
function useStoredReceipt(owner: string | null, transactionId: string) {
  const { session } = useAuth();
  const recall = () => (owner ? recallTransactionReceipt(owner, transactionId) : null);
  const [stored, setStored] = useState<CloudReceipt | null>(recall);
  const [asking, setAsking] = useState(owner !== null && tandryApi !== null);
  const token = useEffectEvent(() => session?.access_token ?? '');

  const learn = useCallback(
    (receipt: CloudReceipt) => {
      if (!owner) return;
      rememberReceipt(owner, receipt);
      setStored(recallReceipt(owner, receipt.id));
    },
    [owner],
  );

  useEffect(() => {
    const api = tandryApi;
    if (!owner || !api) return;
    const interest = new AbortController();
    const { signal } = interest;
    const ask = async () => {
      const known =
        recallTransactionReceipt(owner, transactionId) ??
        (await api.findReceiptByTransaction<CloudReceipt>(token(), transactionId, signal));
      if (!known || signal.aborted) return;
      learn(known);
      const { receipt } = await api.getReceipt<{ receipt: CloudReceipt }>(token(), known.id, signal);
      if (!signal.aborted) learn(receipt);
    };
    void ask()
      .catch(() => {})
      .then(() => {
        if (!signal.aborted) setAsking(false);
      });
    return () => interest.abort();
  }, [owner, transactionId, learn]);

  return { stored, asking, learn };
}
