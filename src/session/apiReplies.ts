import type { BudgetMethod, MonthClose } from '@/src/ledger/guestFinance';

/* Types for replies of the REST API. A reply may contain more fields than its type. */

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
  /** "confirmed", "review_required" or "processing". Any other value means that the receipt could not be read. */
  status: string;
  reviewRequired: boolean;
  /** How reliable the recognized data is, from 0 to 1. */
  confidence: number | null;
  ocrProvider: string | null;
  rawText: string | null;
  /** The purchased items. Missing if the server returns several receipts at once. */
  lineItems?: CloudReceiptLineItem[] | null;
}

/** A purchased item on a receipt. Its prices are in whole dong (VND). */
export interface CloudReceiptLineItem {
  id: string;
  name: string;
  quantity: number;
  unitPrice: number | null;
  total: number;
  confidence: number | null;
}

/** The data that the server's AI has read from the photo of a receipt. */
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
  /** The price in whole dong (VND). */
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
  /** The budgets with a special limit for this month. Budgets with their usual limit are not included. */
  periods: PlanningPeriod[];
  /** The saved result of a month that the user has closed. Null if the user hasn't closed it. */
  close: MonthClose | null;
}

/** The spending limit of a budget in one month. */
export interface PlanningPeriod {
  budgetId: string;
  month: string;
  limit: number;
  /** The part of the limit that was carried over from the previous month. Always 0 in device-only mode. */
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
  /** How many days after the lesson the user should review it. */
  offset: 7 | 30;
}

export interface CloudPracticeWeek {
  /** The Monday of the week, as "YYYY-MM-DD". */
  weekStart: string;
  skipped: boolean;
}
