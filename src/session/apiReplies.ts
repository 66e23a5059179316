import type { BudgetMethod, MonthClose } from '@/src/ledger/guestFinance';

/*
 * The replies of the REST API that `apiEndpoints.ts` refers to, except for the records in `src/ledger`. The server
 * may send more fields than these.
 */

/** A receipt of a transaction. */
export interface CloudReceipt {
  id: string;
  version: number;
  transactionId: string | null;
  /** The path of the photo: "<user id>/receipts/<file>". */
  storagePath: string | null;
  merchant: string | null;
  detectedTotal: number | null;
  purchasedAt: string | null;
  createdAt: string;
  /** "confirmed", "review_required" or "processing". Any other value means that the receipt could not be read. */
  status: string;
  reviewRequired: boolean;
  /** From 0 to 1. */
  confidence: number | null;
  ocrProvider: string | null;
  rawText: string | null;
  /** Missing in lists of receipts. */
  lineItems?: CloudReceiptLineItem[] | null;
}

/** Amounts are in whole dong. */
export interface CloudReceiptLineItem {
  id: string;
  name: string;
  quantity: number;
  unitPrice: number | null;
  total: number;
  confidence: number | null;
}

/** What the server's AI reads in the photo of a receipt. */
export interface AiReceiptResult {
  isPurchaseDocument: boolean;
  merchant: string | null;
  total: number | null;
  date: string | null;
  currency: string;
  items: AiReceiptItem[];
  discount?: number | null;
  tax?: number | null;
  fee?: number | null;
  /** Part of the receipt is blurred or cut off. */
  unreadable: boolean;
}

export interface AiReceiptItem {
  name?: string | null;
  quantity?: number | null;
  unitPrice?: number | null;
  lineTotal?: number | null;
}

export interface CloudKeepsake {
  id: string;
  version: number;
  title: string;
  /** In whole dong. */
  amount: number;
  purchasedAt: string;
  note: string;
  category: string;
  /** The last day, "YYYY-MM-DD". */
  warrantyUntil: string | null;
  returnUntil: string | null;
  /** The path of the photo. */
  mediaPath: string | null;
}

/** The plan for one month. */
export interface PlanningMonth {
  method: BudgetMethod;
  /** Only for budgets that have their own limit in this month. */
  periods: PlanningPeriod[];
  /** Null while the month is open. */
  close: MonthClose | null;
}

/** The limit of a budget in one month. */
export interface PlanningPeriod {
  budgetId: string;
  month: string;
  limit: number;
  /** The part of the limit that was carried over from the month before. Always 0 in device-only mode. */
  carriedAmount: number;
}

/** A lesson that the server has recorded as finished. */
export interface CloudLessonCompletion {
  lesson_id: string;
  content_version: number;
  xp: number;
  completed_at: string;
}

export interface CloudLearningActivity {
  reviews: CloudLessonReview[];
  practice: CloudPracticeWeek[];
}

export interface CloudLessonReview {
  lessonId: string;
  contentVersion: number;
  /** How many days after the lesson the review was due. */
  offset: 7 | 30;
}

export interface CloudPracticeWeek {
  /** The Monday, "YYYY-MM-DD". */
  weekStart: string;
  skipped: boolean;
}
