import type { TandryApiClient } from '@/src/session/apiClient';
import type { CloudReceipt, CloudReceiptLineItem } from '@/src/session/apiReplies';

/** A request that saves a corrected receipt. */
export interface ReceiptUpdateRequest
  extends Pick<CloudReceipt, 'merchant' | 'detectedTotal' | 'purchasedAt'> {
  expectedVersion: number;
  reviewRequired: false;
  lineItems: (Omit<CloudReceiptLineItem, 'id' | 'confidence'> & { confidence: null })[];
}

/** Saves a corrected receipt on the server. */
export async function saveReceiptCorrection(
  api: TandryApiClient,
  token: string,
  id: string,
  correction: ReceiptUpdateRequest,
): Promise<CloudReceipt> {
  try {
    return (await api.updateReceipt(token, id, correction)).receipt;
  } catch (error) {
    const latestReply = await api.getReceipt(token, id).catch(() => null);
    const latestReceipt = latestReply?.receipt;
    const hasReceiptChanged =
      latestReceipt && latestReceipt.version !== correction.expectedVersion && !latestReceipt.reviewRequired;
    if (!hasReceiptChanged || getComparableContent(latestReceipt) !== getComparableContent(correction))
      throw error;
    return latestReceipt;
  }
}

type ReceiptContent = Pick<ReceiptUpdateRequest, 'merchant' | 'detectedTotal' | 'purchasedAt'> & {
  lineItems?: Omit<ReceiptUpdateRequest['lineItems'][number], 'confidence'>[] | null;
};

/** Returns the corrected values as a text, so that they can be compared. */
const getComparableContent = ({ merchant, detectedTotal, purchasedAt, lineItems }: ReceiptContent): string =>
  JSON.stringify([
    merchant,
    detectedTotal,
    purchasedAt && Date.parse(purchasedAt),
    lineItems?.map(({ name, quantity, unitPrice, total }) => [name, quantity, unitPrice, total]),
  ]);
