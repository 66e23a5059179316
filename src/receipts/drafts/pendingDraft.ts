import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import type { StoredReceiptLineItem } from '../parser/reading';

/** A captured receipt on its way to a transaction: what was read, a photo of its own, and how far its saving came. */
export interface PendingReceiptDraft {
  /** The id of its capture. */
  id: string;
  userId: string;
  imageUri: string;
  merchant: string;
  /** Whole dong. */
  amount: number;
  purchasedAt: string | null;
  /** 0 to 1; null when the person typed everything. */
  confidence: number | null;
  /** Which reading filled the fields in: "manual", "ml-kit", "gemini". */
  provider: string;
  reviewRequired: boolean;
  rawText: string | null;
  lineItems: StoredReceiptLineItem[];
  /** Where the uploaded photo lies on the server. */
  storagePath: string | null;
  transactionId: string | null;
  createdAt: string;
  /** What the first attempt to save sent. Every later one sends the same. */
  transactionRequest: Required<TransactionCreateRequest> | null;
  /** Changes when the server gives an attempt up for good; with it the next one counts as new. */
  transactionAttemptId: string;
}
