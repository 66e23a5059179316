/** One word of a recognised line, boxed in pixels of the upright image. */
export interface ReceiptOcrElement {
  text: string;
  left: number;
  top: number;
  right: number;
  bottom: number;
  /** 0 to 1 */
  confidence?: number;
}

/**
 * One line of text as the recogniser read it, in pixels of the upright image (y grows downwards).
 * Everything but the text may be missing: a stored receipt is parsed again from its text alone.
 */
export interface ReceiptOcrLine {
  text: string;
  left?: number;
  top?: number;
  right?: number;
  bottom?: number;
  /** Slope in degrees; positive when the line goes down to the right. */
  angle?: number;
  /** 0 to 1 */
  confidence?: number;
  elements?: ReceiptOcrElement[];
  /** Set by the layout stages when the numbers they read contradict each other. */
  reviewIssue?: 'inconsistent-item' | 'inconsistent-vat-components';
}

/** One purchased item; amounts are whole dong. */
export interface ReceiptLineItem {
  name: string;
  /** Above 0, at most 1000000, fractions allowed. */
  quantity: number;
  /** The total itself when the receipt shows no quantity. */
  unitPrice: number;
  total: number;
  /** 0 to 1; below 0.7 the person must check the row. */
  confidence: number;
}

/** Items that were stored or came from the server may lack what the parser always fills in. */
export type StoredReceiptLineItem = Omit<ReceiptLineItem, 'unitPrice' | 'confidence'> &
  Partial<Pick<ReceiptLineItem, 'unitPrice' | 'confidence'>>;

/** What one reading of a receipt gives. */
export interface ReceiptDraft {
  /** The reading as text, written so that it can be parsed again. */
  rawText: string;
  merchant: string | null;
  /** The total to pay, in whole dong. */
  amount: number | null;
  /** The purchase day at midnight UTC, e.g. "2024-05-12T00:00:00.000Z". */
  date: string | null;
  merchantConfidence: number | null;
  amountConfidence: number | null;
  dateConfidence: number | null;
  /** Lines after cells of one row were merged. */
  recognizedLineCount: number;
  /** True exactly when there is a `reviewReason`. */
  needsReview: boolean;
  /** One Vietnamese sentence for the person who must check the reading. */
  reviewReason: string | null;
  /** At most 100, in the order of the receipt. */
  lineItems: ReceiptLineItem[];
}
