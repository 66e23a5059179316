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

/** The types of records in device-only mode. */
interface GuestRecordTypes {
  account: Account;
  category: Category;
  transaction: Transaction;
  budget: Budget;
  bill: Bill;
  subscription: Subscription;
}

export type RecordMutation = {
  [Resource in keyof GuestRecordTypes]:
    | { type: `${Resource}.upsert`; value: GuestRecordTypes[Resource] }
    | { type: `${Resource}.archive`; id: string };
}[keyof GuestRecordTypes];

export interface ReconcileMutation {
  type: 'reconcile.apply';
  /** The id of the request. */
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
  /** The month to close. `income` and `expense` are optional, because the app calculates them. */
  value: Omit<MonthClose, 'income' | 'expense'> & Partial<Pick<MonthClose, 'income' | 'expense'>>;
}

/** An edit of the data in device-only mode. */
export type GuestMutation =
  | RecordMutation
  | { type: 'profile.replace'; value: Profile }
  | { type: 'transaction.createOnce'; value: Transaction }
  | { type: 'split.replace'; transactionId: string; values: TransactionSplit[] }
  | { type: 'planning.method'; value: BudgetMethod }
  | PlanningTransferMutation
  | PlanningCloseMutation
  | ReconcileMutation;
