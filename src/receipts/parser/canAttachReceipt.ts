import { observedReceiptAdjustments } from './adjustments';
import { hasDay } from './dates';
import { addsUp } from './itemRow';
import { receiptHasTableColumns } from './layout/tableColumns';
import { parseReceiptText } from './parseReceipt';
import type { ReceiptDraft, ReceiptLineItem, StoredReceiptLineItem } from './receiptTypes';
import { textLines } from './splitLines';

const purchaseDocument =
  /\b(?:hoa\s*(?:don|dn|bn)|h[do]a\s*don|phieu\s*(?:thanh\s*toan|tinh\s*tien|ban\s*hang)|receipt|invoice|bien\s*lai)\b/;
const invoice = /\b(?:hoa don|receipt|invoice|bien lai)\b/;
const payableLine = /^tien thanh toan: \d+$/m;

/** Whether a reading is a real purchase receipt, fit to be kept beside a transaction. */
export function canAttachParsedReceipt(draft: ReceiptDraft): boolean {
  const { merchant, amount, date, lineItems } = draft;
  if (draft.recognizedLineCount < 3) return false;
  const text = foldedText(draft.rawText);
  if (
    date !== null &&
    lineItems.some((item) => isSound(item) && item.confidence >= 0.7) &&
    purchaseDocument.test(text)
  ) {
    return true;
  }
  if (merchant === null) {
    const sum = lineItems.reduce((all, item) => all + item.total, 0);
    return (
      amount !== null &&
      lineItems.length >= 2 &&
      lineItems.every(isSound) &&
      Math.abs(sum + observedReceiptAdjustments(draft.rawText) - amount) <= 1
    );
  }
  if (amount !== null) return lineItems.length > 0 || hasDay(draft) || hasVatSummary(text);
  return (
    date !== null &&
    lineItems.filter(isSound).length >= 2 &&
    invoice.test(text) &&
    receiptHasTableColumns(textLines(draft.rawText).map((line) => ({ text: line })))
  );
}

/** A draft as it was stored or edited: only the raw text counts for sure. */
export type StoredReading = Partial<
  Pick<
    ReceiptDraft,
    | 'merchant'
    | 'amount'
    | 'date'
    | 'merchantConfidence'
    | 'amountConfidence'
    | 'dateConfidence'
    | 'recognizedLineCount'
  >
> & { rawText?: string | null; lineItems?: StoredReceiptLineItem[] | null };

/** The same verdict long after the scan: the raw text must pass by itself, whatever the record claims. */
export function canAttachReceipt(record: StoredReading, now = new Date()): boolean {
  if (!record.rawText) return false;
  const reading = parseReceiptText(record.rawText, now);
  const { recognizedLineCount, lineItems } = record;
  const isClaimSound =
    recognizedLineCount === undefined ||
    !Array.isArray(lineItems) ||
    canAttachParsedReceipt({
      ...reading,
      merchant: record.merchant ?? null,
      amount: record.amount ?? null,
      date: record.date ?? null,
      merchantConfidence: record.merchantConfidence ?? null,
      amountConfidence: record.amountConfidence ?? null,
      dateConfidence: record.dateConfidence ?? null,
      recognizedLineCount,
      lineItems: lineItems.map((item) => ({
        ...item,
        unitPrice: item.unitPrice ?? item.total,
        confidence: item.confidence ?? 0,
      })),
    });
  return isClaimSound && canAttachParsedReceipt(reading);
}

/** Without accents, but with its blanks and line breaks as they are. */
function foldedText(text: string): string {
  return text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/đ/g, 'd');
}

function isSound({ quantity, unitPrice, total }: ReceiptLineItem): boolean {
  return total > 0 && addsUp(quantity, unitPrice, total);
}

/** A VAT e-invoice whose closing block was read: goods, tax and the payable line that it gives. */
function hasVatSummary(text: string): boolean {
  return (
    /\bhoa don\b/.test(text) &&
    text.includes('tien hang') &&
    text.includes('tien thue') &&
    payableLine.test(text)
  );
}
