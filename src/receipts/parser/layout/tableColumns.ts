import { perText } from '../memoizeByText';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';

// Titles over the columns of an item table, in the form of `cellForm`.

const titles = {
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

export type TableColumn = keyof typeof titles;

const columns = Object.keys(titles) as TableColumn[];

/** The comparison form of a table cell, without the table's rules that were read as bars. */
export function cellForm(text: string): string {
  return normalizeReceiptLabel(text).replace(/^[|\s]+|[|\s]+$/g, '');
}

/** The column that a text is the title of, or none. */
export const orderedColumn = perText((text): TableColumn | null => {
  const form = cellForm(text);
  return columns.find((column) => titles[column].test(form)) ?? null;
});

/** Some line each is the title of the names, the quantities, the unit prices and the amounts. */
export function receiptHasTableColumns(lines: ReceiptOcrLine[]): boolean {
  const found = new Set(lines.map((line) => orderedColumn(line.text)));
  return found.has('name') && found.has('quantity') && found.has('unit') && found.has('total');
}
