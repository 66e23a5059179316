import { useEffect, useMemo, useState } from 'react';
import { type GuestReceipt, getGuestReceipt, getGuestReceiptPhotoUri } from './guestReceipts';

/** Loads the receipt of a transaction in device-only mode. */
export function useGuestReceipt(transactionId: string | null) {
  const [result, setResult] = useState<{ id: string; receipt: GuestReceipt | null; failed: boolean } | null>(
    null,
  );
  useEffect(() => {
    if (!transactionId) return;
    let isResultNeeded = true;
    const updateResult = (receipt: GuestReceipt | null, failed: boolean) => {
      if (isResultNeeded) setResult({ id: transactionId, receipt, failed });
    };
    getGuestReceipt(transactionId).then(
      (receipt) => updateResult(receipt, false),
      () => updateResult(null, true),
    );
    return () => {
      isResultNeeded = false;
    };
  }, [transactionId]);

  const currentResult = result?.id === transactionId ? result : null;
  const receipt = currentResult?.receipt ?? null;
  return {
    receipt,
    photoUri: useMemo(() => receipt && getGuestReceiptPhotoUri(receipt), [receipt]),
    loading: transactionId !== null && !currentResult,
    /** True if the receipt couldn't be read. */
    unreadable: currentResult?.failed ?? false,
  };
}
