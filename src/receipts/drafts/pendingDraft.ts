import { guestOwnerId } from '@/src/ledger/guestFinance';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import type { StoredReceiptLineItem } from '../parser/receiptTypes';

/** A photographed receipt that isn't completely saved yet. */
export interface PendingReceiptDraft {
  id: string;
  userId: string;
  imageUri: string;
  merchant: string;
  /** The total, in Vietnamese dong. */
  amount: number;
  purchasedAt: string | null;
  /** How reliable the values are, from 0 to 1. Null if the user has typed them. */
  confidence: number | null;
  /** The source of the values: "manual", "ml-kit" or "gemini". */
  provider: string;
  reviewRequired: boolean;
  rawText: string | null;
  lineItems: StoredReceiptLineItem[];
  /** The path of the photo on the server. Null before the upload. */
  storagePath: string | null;
  transactionId: string | null;
  createdAt: string;
  /** The values in the transaction form. Null until the user changes or saves them. */
  transactionRequest: Required<TransactionCreateRequest> | null;
  /** True if the user has tried to save the form. */
  isSaveStarted: boolean;
  /** Each attempt to create the transaction has its own id. */
  transactionAttemptId: string;
}

/** Returns the transaction request if the app may have sent it already. Null if the app hasn't sent it. */
export const getSentRequest = ({
  userId,
  storagePath,
  transactionRequest,
  isSaveStarted,
}: PendingReceiptDraft) =>
  storagePath !== null || (isSaveStarted && userId === guestOwnerId) ? transactionRequest : null;
