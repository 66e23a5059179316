import { useEffect, useMemo, useState } from 'react';
import { type GuestReceipt, getGuestReceipt, guestReceiptPhoto } from './guestReceipts';

/** The receipt that this device keeps for a transaction. Without an id there is none. */
export function useGuestReceipt(transactionId: string | null) {
  const [read, setRead] = useState<{ id: string; receipt: GuestReceipt | null; failed: boolean } | null>(
    null,
  );
  useEffect(() => {
    if (!transactionId) return;
    let wanted = true;
    const keep = (receipt: GuestReceipt | null, failed: boolean) => {
      if (wanted) setRead({ id: transactionId, receipt, failed });
    };
    getGuestReceipt(transactionId).then(
      (receipt) => keep(receipt, false),
      () => keep(null, true),
    );
    return () => {
      wanted = false;
    };
  }, [transactionId]);

  const current = read?.id === transactionId ? read : null;
  const receipt = current?.receipt ?? null;
  return {
    receipt,
    photoUri: useMemo(() => receipt && guestReceiptPhoto(receipt), [receipt]),
    loading: transactionId !== null && !current,
    /** There is one, but the device can't open it. */
    unreadable: current?.failed ?? false,
  };
}
