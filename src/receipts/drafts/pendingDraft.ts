import { guestOwnerId } from '@/src/ledger/guestFinance';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import type { StoredReceiptLineItem } from '../parser/receiptTypes';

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
  /** What stands in its form; null until somebody changes or saves it there. */
  transactionRequest: Required<TransactionCreateRequest> | null;
  /** Somebody wants it saved as it stands there. */
  begun: boolean;
  /** Changes when nothing stands of an attempt, nor ever will; with it the next one counts as new. */
  transactionAttemptId: string;
}

/**
 * The request that may have become an entry: nobody can change it any more, and every later save sends the same. With an
 * account the photo goes up before it. On the device alone nothing lies between "save" and the entry.
 */
export const sentRequest = ({ userId, storagePath, transactionRequest, begun }: PendingReceiptDraft) =>
  storagePath !== null || (begun && userId === guestOwnerId) ? transactionRequest : null;
