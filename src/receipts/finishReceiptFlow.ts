import type { useRouter } from 'expo-router';
import { isMonth } from '@/src/ledger/months';

/** Home with the summary of that month; of this month when there is none such. */
export function receiptHome(month: string) {
  const receiptMonth = isMonth(month) ? month : '';
  return { pathname: '/', params: { receiptMonth } } as const;
}

interface SavedReceipt {
  /** Only receipts of an account have one. */
  receiptId?: string;
  transactionId: string;
  /** "YYYY-MM" */
  month: string;
}

/** Leaves capture and form behind: the receipt's success stands on top of home, which shows its month. */
export function finishReceiptFlow(
  router: Pick<ReturnType<typeof useRouter>, 'dismissTo' | 'push'>,
  saved: SavedReceipt,
): void {
  router.dismissTo(receiptHome(saved.month));
  router.push({ pathname: '/receipt-saved', params: { ...saved } });
}
