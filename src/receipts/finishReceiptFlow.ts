import type { useRouter } from 'expo-router';
import { isMonth } from '@/src/ledger/months';

/** Returns the route of the home screen for a month. If the month is invalid, the current month is shown. */
export function receiptHome(month: string) {
  const receiptMonth = isMonth(month) ? month : '';
  return { pathname: '/', params: { receiptMonth } } as const;
}

interface SavedReceipt {
  /** The id of the receipt. Undefined in device-only mode. */
  receiptId?: string;
  transactionId: string;
  /** The month of the receipt, as "YYYY-MM". */
  month: string;
}

/** Closes the capture screen and the form, and shows that the receipt was saved. */
export function finishReceiptFlow(
  router: Pick<ReturnType<typeof useRouter>, 'dismissTo' | 'push'>,
  saved: SavedReceipt,
): void {
  router.dismissTo(receiptHome(saved.month));
  router.push({ pathname: '/receipt-saved', params: { ...saved } });
}
