import { MAX_MONEY } from '@/src/ledger/money';
import type { ReceiptUpdateRequest } from '@/src/receipts/library/saveReceiptCorrection';
import type { CloudReceipt } from '@/src/session/apiReplies';

export const MAX_RECEIPT_LINES = 100;

/** A purchased item in the edit form. Numbers are stored as the user has typed them. */
export interface EditableReceiptLine {
  key: string;
  name: string;
  /** The number may contain a comma or a point. */
  quantity: string;
  /** Empty if the receipt has no unit price. */
  unitPrice: string;
  total: string;
}

type ReceiptItem = Pick<
  NonNullable<CloudReceipt['lineItems']>[number],
  'name' | 'quantity' | 'unitPrice' | 'total'
> & { id?: string };

export const editableReceiptLines = (items: ReceiptItem[], prefix = 'line'): EditableReceiptLine[] =>
  items.map(({ id, name, quantity, unitPrice, total }, index) => ({
    key: id ?? `${prefix}-${index}`,
    name,
    quantity: String(quantity),
    unitPrice: unitPrice == null ? '' : String(unitPrice),
    total: String(total),
  }));

export const blankReceiptLine = (key: string): EditableReceiptLine => ({
  key,
  name: '',
  quantity: '1',
  unitPrice: '',
  total: '',
});

function parseQuantity(text: string): number {
  const normalizedText = text.trim().replace(',', '.');
  return /^[\d.]*$/.test(normalizedText) ? Number(normalizedText) : Number.NaN;
}

/** Converts a text to an amount. Returns null if the text has no digits. */
function parseMoney(text: string): number | null {
  const digits = text.replace(/[^0-9]/g, '');
  return digits ? Number(digits) : null;
}

/** Changes a purchased item and recalculates its total. */
export function updateReceiptLine(
  lines: EditableReceiptLine[],
  key: string,
  field: Exclude<keyof EditableReceiptLine, 'key'>,
  value: string,
): EditableReceiptLine[] {
  return lines.map((line) => {
    if (line.key !== key) return line;
    const changedLine = { ...line, [field]: value };
    const quantity = parseQuantity(changedLine.quantity);
    const unitPrice = parseMoney(changedLine.unitPrice);
    const canCalculateTotal = quantity > 0 && unitPrice !== null && Number.isSafeInteger(unitPrice);
    if (!canCalculateTotal || field === 'name' || field === 'total') return changedLine;
    return { ...changedLine, total: String(Math.round(quantity * unitPrice)) };
  });
}

export type ReceiptLinesOutcome =
  | { lines: ReceiptUpdateRequest['lineItems'] }
  /** An error message for the user. */
  | { message: string };

export function parseReceiptLines(editableLines: EditableReceiptLine[]): ReceiptLinesOutcome {
  if (editableLines.length > MAX_RECEIPT_LINES)
    return { message: 'Một hóa đơn chỉ hỗ trợ tối đa 100 sản phẩm.' };
  const lines: ReceiptUpdateRequest['lineItems'] = [];
  for (const editableLine of editableLines) {
    const name = editableLine.name.trim();
    const quantity = parseQuantity(editableLine.quantity);
    const unitPrice = parseMoney(editableLine.unitPrice);
    const total = parseMoney(editableLine.total);
    const isLineValid =
      name.length >= 1 &&
      name.length <= 200 &&
      quantity > 0 &&
      quantity <= 1_000_000 &&
      total !== null &&
      total > 0 &&
      total <= MAX_MONEY &&
      (unitPrice === null ||
        (unitPrice <= MAX_MONEY && Math.abs(Math.round(quantity * unitPrice) - total) <= 1));
    if (!isLineValid) return { message: 'Kiểm tra tên, số lượng, đơn giá và thành tiền của từng sản phẩm.' };
    lines.push({ name, quantity, unitPrice, total, confidence: null });
  }
  return { lines };
}

/** Returns true if the user has changed the purchased items. */
export function receiptLinesChanged(before: EditableReceiptLine[], after: EditableReceiptLine[]): boolean {
  const getVisibleValues = (lines: EditableReceiptLine[]) =>
    JSON.stringify(
      lines.map(({ name, quantity, unitPrice, total }) => [name.trim(), quantity, unitPrice, total]),
    );
  return getVisibleValues(before) !== getVisibleValues(after);
}

export function receiptLinesTotal(editableLines: EditableReceiptLine[]): number {
  const lineTotals = editableLines.map(({ total }) => parseMoney(total) ?? 0);
  return lineTotals.reduce((sum, total) => sum + (Number.isSafeInteger(total) ? total : 0), 0);
}
