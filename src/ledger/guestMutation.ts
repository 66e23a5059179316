import type { BudgetMethod, MonthClose } from './guestFinance';
import type {
  Account,
  Bill,
  Budget,
  Category,
  Profile,
  Subscription,
  Transaction,
  TransactionSplit,
} from './records';

/** The records that a device-only document keeps in lists, by the name that their changes carry. */
interface GuestRecords {
  account: Account;
  category: Category;
  transaction: Transaction;
  budget: Budget;
  bill: Bill;
  subscription: Subscription;
}

export type RecordMutation = {
  [Resource in keyof GuestRecords]:
    | { type: `${Resource}.upsert`; value: GuestRecords[Resource] }
    | { type: `${Resource}.archive`; id: string };
}[keyof GuestRecords];

export interface ReconcileMutation {
  type: 'reconcile.apply';
  /** The request's id, and that of the adjustment it may add. */
  id: string;
  accountId: string;
  statementDate: string;
  statementBalance: number;
  selectedTransactionIds: string[];
  reason: string;
  occurredAt: string;
}

export interface PlanningTransferMutation {
  type: 'planning.transfer';
  month: string;
  sourceBudgetId: string;
  destinationBudgetId: string;
  amount: number;
}

export interface PlanningCloseMutation {
  type: 'planning.close';
  /** The totals are computed: what the caller gives for them is not used. */
  value: Omit<MonthClose, 'income' | 'expense'> & Partial<Pick<MonthClose, 'income' | 'expense'>>;
}

/** One change to the device-only document. */
export type GuestMutation =
  | RecordMutation
  | { type: 'profile.replace'; value: Profile }
  | { type: 'transaction.createOnce'; value: Transaction }
  | { type: 'split.replace'; transactionId: string; values: TransactionSplit[] }
  | { type: 'planning.method'; value: BudgetMethod }
  | PlanningTransferMutation
  | PlanningCloseMutation
  | ReconcileMutation;
