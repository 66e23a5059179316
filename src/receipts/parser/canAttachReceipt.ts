import { observedReceiptAdjustments } from './adjustments';
import { mentionsDate } from './dates';
import { matchesTotal } from './itemRow';
import { receiptHasTableColumns } from './layout/tableColumns';
import { parseReceiptText } from './parseReceipt';
import type { ReceiptDraft, ReceiptLineItem, StoredReceiptLineItem } from './receiptTypes';
import { splitLines } from './splitLines';

const purchaseDocumentWords =
  /\b(?:hoa\s*(?:don|dn|bn)|h[do]a\s*don|phieu\s*(?:thanh\s*toan|tinh\s*tien|ban\s*hang)|receipt|invoice|bien\s*lai)\b/;
const invoiceWords = /\b(?:hoa don|receipt|invoice|bien lai)\b/;
const vatInvoiceTotalLine = /^tien thanh toan: \d+$/m;

/** True if the receipt shows enough data to be attached to a transaction. */
export function canAttachParsedReceipt(draft: ReceiptDraft): boolean {
  const { merchant, amount, date, lineItems } = draft;
  if (draft.recognizedLineCount < 3) return false;
  const text = removeAccents(draft.rawText);
  if (
    date !== null &&
    lineItems.some((item) => isConsistentItem(item) && item.confidence >= 0.7) &&
    purchaseDocumentWords.test(text)
  ) {
    return true;
  }
  if (merchant === null) {
    const itemsTotal = lineItems.reduce((sum, item) => sum + item.total, 0);
    return (
      amount !== null &&
      lineItems.length >= 2 &&
      lineItems.every(isConsistentItem) &&
      Math.abs(itemsTotal + observedReceiptAdjustments(draft.rawText) - amount) <= 1
    );
  }
  if (amount !== null) return lineItems.length > 0 || mentionsDate(draft) || hasVatSummary(text);
  return (
    date !== null &&
    lineItems.filter(isConsistentItem).length >= 2 &&
    invoiceWords.test(text) &&
    receiptHasTableColumns(splitLines(draft.rawText).map((line) => ({ text: line })))
  );
}

/** The stored data of a receipt. Any field can be missing. */
export type StoredReceiptDraft = Partial<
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

/** True if a stored receipt can be attached to a transaction. */
export function canAttachReceipt(record: StoredReceiptDraft, now = new Date()): boolean {
  if (!record.rawText) return false;
  const parsedDraft = parseReceiptText(record.rawText, now);
  const { recognizedLineCount, lineItems } = record;
  const areStoredFieldsValid =
    recognizedLineCount === undefined ||
    !Array.isArray(lineItems) ||
    canAttachParsedReceipt({
      ...parsedDraft,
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
  return areStoredFieldsValid && canAttachParsedReceipt(parsedDraft);
}

/** Returns the text in lower case and without accents. Spaces and line breaks stay. */
function removeAccents(text: string): string {
  return text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/đ/g, 'd');
}

function isConsistentItem({ quantity, unitPrice, total }: ReceiptLineItem): boolean {
  return total > 0 && matchesTotal(quantity, unitPrice, total);
}

/** True if the text is a VAT invoice that shows a net amount, a tax and an amount to pay. */
function hasVatSummary(text: string): boolean {
  return (
    /\bhoa don\b/.test(text) &&
    text.includes('tien hang') &&
    text.includes('tien thue') &&
    vatInvoiceTotalLine.test(text)
  );
}
