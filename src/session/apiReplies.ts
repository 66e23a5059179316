import type { BudgetMethod, MonthClose } from '@/src/ledger/guestFinance';

/* Types for the replies of the REST API. */

/** A photographed receipt that is stored on the server. */
export interface CloudReceipt {
  id: string;
  version: number;
  transactionId: string | null;
  /** The path of the photo in the cloud storage: "<user id>/receipts/<file>". */
  storagePath: string | null;
  merchant: string | null;
  detectedTotal: number | null;
  purchasedAt: string | null;
  createdAt: string;
  /** "confirmed", "review_required" or "processing". All other values mean that the receipt is unreadable. */
  status: string;
  reviewRequired: boolean;
  /** How certain the AI is that it has read the receipt correctly, from 0 to 1. */
  confidence: number | null;
  ocrProvider: string | null;
  rawText: string | null;
  /** The items on the receipt. They are missing in lists of receipts. */
  lineItems?: CloudReceiptLineItem[] | null;
}

/** An item on a receipt, with its price in Vietnamese dong (VND). */
export interface CloudReceiptLineItem {
  id: string;
  name: string;
  quantity: number;
  unitPrice: number | null;
  total: number;
  confidence: number | null;
}

/** The data that the AI has read from the photo of a receipt. */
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
  /** True if a part of the receipt is blurred or cut off. */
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
  /** The price in Vietnamese dong (VND). */
  amount: number;
  purchasedAt: string;
  note: string;
  category: string;
  /** The last day of the warranty, as "YYYY-MM-DD". */
  warrantyUntil: string | null;
  returnUntil: string | null;
  /** The path of the photo in the cloud storage. */
  mediaPath: string | null;
}

/** The budget plan of one month. */
export interface PlanningMonth {
  method: BudgetMethod;
  /** Only the budgets that have a special limit in this month. */
  periods: PlanningPeriod[];
  /** The saved result of the month, or null if the user hasn't completed the month yet. */
  close: MonthClose | null;
}

/** The spending limit of a budget in one month. */
export interface PlanningPeriod {
  budgetId: string;
  month: string;
  limit: number;
  /** The unused amount from the previous month, which is added to the limit. */
  carriedAmount: number;
}

/** A lesson that the user has completed. */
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
  /** The user should repeat the lesson after this number of days. */
  offset: 7 | 30;
}

export interface CloudPracticeWeek {
  /** The Monday of the week, as "YYYY-MM-DD". */
  weekStart: string;
  skipped: boolean;
}
