import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import type {
  RefundRequest,
  TransactionCreateRequest,
  TransactionSplitsRequest,
  TransactionUpdateRequest,
  TransferRequest,
} from '@/src/ledger/writeRequests';
import type { CollectionWrites } from './collectionRules';

export type TransactionRecordWrites = CollectionWrites<
  Transaction,
  TransactionCreateRequest,
  TransactionUpdateRequest
>;

/** What is particular to changing transactions. */
export interface TransactionWrites {
  /** With an id, device-only mode makes the transaction only once, however often it is asked to. */
  create(request: TransactionCreateRequest, id?: string): Promise<Transaction>;
  createTransfer(request: TransferRequest): Promise<Transaction>;
  /** Pays back the expense with this id, in whole or in part. */
  createRefund(id: string, request: RefundRequest): Promise<Transaction>;
  /** Signed in, this needs a connection. */
  getSplits(transactionId: string): Promise<TransactionSplit[]>;
  setSplits(transactionId: string, request: TransactionSplitsRequest): Promise<TransactionSplit[]>;
}
