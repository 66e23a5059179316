/** An item of a receipt as the server keeps it. Amounts are whole dong. */
export interface CloudReceiptLineItem {
  id: string;
  name: string;
  quantity: number;
  unitPrice: number | null;
  total: number;
  confidence: number | null;
}

/** The receipt of a transaction that lives in an account. */
export interface CloudReceipt {
  id: string;
  version: number;
  transactionId: string | null;
  /** Where the photo lies: "<owner>/receipts/<file>". */
  storagePath: string | null;
  merchant: string | null;
  detectedTotal: number | null;
  purchasedAt: string | null;
  createdAt: string;
  /** "confirmed", "review_required" or "processing"; anything else means that the reading failed. */
  status: string;
  reviewRequired: boolean;
  /** 0 to 1 */
  confidence: number | null;
  ocrProvider: string | null;
  rawText: string | null;
  /** Lists leave them out: then they are not known yet. */
  lineItems?: CloudReceiptLineItem[] | null;
}

/** A correction by hand. It replaces all items, and is refused when the receipt has changed since that version. */
export interface ReceiptUpdateRequest
  extends Pick<CloudReceipt, 'merchant' | 'detectedTotal' | 'purchasedAt'> {
  expectedVersion: number;
  reviewRequired: false;
  lineItems: (Omit<CloudReceiptLineItem, 'id' | 'confidence'> & { confidence: null })[];
}
