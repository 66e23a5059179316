/** A recognized word of a receipt. Its position is in pixels of the image. */
export interface ReceiptOcrElement {
  text: string;
  left: number;
  top: number;
  right: number;
  bottom: number;
  /** From 0 to 1. Shows how reliably the word was recognized. */
  confidence?: number;
}

/** A recognized line of a receipt. Its position is in pixels of the image. */
export interface ReceiptOcrLine {
  text: string;
  left?: number;
  top?: number;
  right?: number;
  bottom?: number;
  /** In degrees. Positive if the line goes down to the right. */
  angle?: number;
  /** From 0 to 1. Shows how reliably the line was recognized. */
  confidence?: number;
  elements?: ReceiptOcrElement[];
  /** Set if the numbers of an item or the amounts of a VAT invoice contradict each other. */
  reviewIssue?: 'inconsistent-item' | 'inconsistent-vat-components';
}

/** One purchased item. Amounts are in whole dong. */
export interface ReceiptLineItem {
  name: string;
  /** More than 0 and at most 1,000,000. Decimals are allowed. */
  quantity: number;
  /** The price of one unit. Equal to `total` if the receipt shows no quantity. */
  unitPrice: number;
  total: number;
  /** From 0 to 1. If it is below 0.7, the user must check the item. */
  confidence: number;
}

/** An item from the database or the server. Some fields can be missing. */
export type StoredReceiptLineItem = Omit<ReceiptLineItem, 'unitPrice' | 'confidence'> &
  Partial<Pick<ReceiptLineItem, 'unitPrice' | 'confidence'>>;

/** The data that the parser reads from a receipt. */
export interface ReceiptDraft {
  /** The receipt as text, which can be parsed again. */
  rawText: string;
  merchant: string | null;
  /** The amount to pay, in whole dong. */
  amount: number | null;
  /** Midnight UTC of the purchase date, such as "2024-05-12T00:00:00.000Z". */
  date: string | null;
  merchantConfidence: number | null;
  amountConfidence: number | null;
  dateConfidence: number | null;
  /** The number of text lines on the receipt. A table row counts as one line. */
  recognizedLineCount: number;
  /** True if `reviewReason` is not null. */
  needsReview: boolean;
  /** A sentence in Vietnamese that tells the user what to check. */
  reviewReason: string | null;
  /** At most 100 items, in the order of the receipt. */
  lineItems: ReceiptLineItem[];
}
