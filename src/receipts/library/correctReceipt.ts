import { ApiError, type TandryApiClient } from '@/src/session/apiClient';
import type { CloudReceipt, ReceiptUpdateRequest } from './cloudReceipt';

type Reply = { receipt: CloudReceipt };

/** Saves a correction by hand. One whose answer was lost is refused the second time, and counts as saved all the same. */
export async function correctReceipt(
  api: TandryApiClient,
  token: string,
  id: string,
  correction: ReceiptUpdateRequest,
): Promise<CloudReceipt> {
  try {
    return (await api.updateReceipt<Reply>(token, id, correction)).receipt;
  } catch (error) {
    const hasChanged = error instanceof ApiError && error.status === 409;
    const latest = hasChanged ? await api.getReceipt<Reply>(token, id).catch(() => null) : null;
    if (!latest || contentOf(latest.receipt) !== contentOf(correction)) throw error;
    return latest.receipt;
  }
}

type Content = Pick<ReceiptUpdateRequest, 'merchant' | 'detectedTotal' | 'purchasedAt'> & {
  lineItems?: Omit<ReceiptUpdateRequest['lineItems'][number], 'confidence'>[] | null;
};

/** What a correction says, in one spelling. */
const contentOf = ({ merchant, detectedTotal, purchasedAt, lineItems }: Content): string =>
  JSON.stringify([
    merchant,
    detectedTotal,
    purchasedAt && Date.parse(purchasedAt),
    lineItems?.map(({ name, quantity, unitPrice, total }) => [name, quantity, unitPrice, total]),
  ]);
