import { memoizeByText } from '../memoizeByText';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';

// Patterns for column titles, in lower case and without accents.

const columnTitles = {
  name: /^(?:ten\s*(?:mon|hang|san pham|hang hoa)(?:,?\s*dich vu)?|san pham|mat hang|item|description)$/,
  quantity: /^(?:sl|s\.l\.?|so luong|qty|quantity)$/,
  unit: /^(?:don gia|d\.?g\.?|gia|unit price|price)$/,
  total: /^(?:thanh tien|t[. ]?tien|tt|t tren|amount|total)$/,
  warranty: /^(?:bh|bao hanh)$/,
  measure: /^(?:dvt|don vi tinh)$/,
  discount: /^(?:ck|chiet khau|giam gia)$/,
  ordinal: /^stt$/,
  tax: /^(?:thue suat|\(%\))$/,
};

export type TableColumn = keyof typeof columnTitles;

const tableColumns = Object.keys(columnTitles) as TableColumn[];

/** Returns the text in lower case, without accents, and without the vertical lines of the table ("|"). */
export function normalizeCellText(text: string): string {
  return normalizeReceiptLabel(text).replace(/^[|\s]+|[|\s]+$/g, '');
}

/** Returns the column that has this title, or null if the text is not a column title. */
export const orderedColumn = memoizeByText((text): TableColumn | null => {
  const normalizedText = normalizeCellText(text);
  return tableColumns.find((column) => columnTitles[column].test(normalizedText)) ?? null;
});

/** True if four separate lines are the column titles for name, quantity, unit price and total. */
export function receiptHasTableColumns(lines: ReceiptOcrLine[]): boolean {
  const foundColumns = new Set(lines.map((line) => orderedColumn(line.text)));
  return (
    foundColumns.has('name') &&
    foundColumns.has('quantity') &&
    foundColumns.has('unit') &&
    foundColumns.has('total')
  );
}
