import { hasRows, heightOf, isNumber, middleOf } from './boxes';
import { groupsAmounts } from './money';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';
import type { ReceiptOcrLine } from './receiptTypes';

const itemColumn =
  /^(?:mat hang|(?:tt\s+|stt\s+)?ten\s*(?:mon|hang(?:\s*hoa)?|san\s*pham|sp)|description|item)(?:\b|$)/;
const wholeHeaderRow =
  /^(?:tt\s+|stt\s+)?(?:ten|san\s*pham)\s+(?:sl|so luong|qty|dvt|don gia|gia)\b.*\b(?:sl|so luong|qty|don gia|gia|thanh\s*tien|khuyen\s*mai)\b/;
const quantityColumn = /^(?:sl|s[.]l[.]?|so luong|qty|quantity)$/;
const priceColumn =
  /^(?:don gia|gia(?:\s*ban)?(?:\s*\([^)]*\))?|d[.]?g[.]?|unit price|price|thanh\s*ti[eêi]n|thanh\s*tin|t[. ]?ti[eêi]n|t tren|tong|t[o0]ng|amount|total)$/;
const documentTitle =
  /^(?:hoa\s*(?:don|dn|bn)\b|phieu\s*(?:tinh|thanh|ban|mua)\b|sales\s*invo|invoice\b|receipt\b)/;

export interface ReceiptBodyStart {
  /** Position of the line that the items follow, -1 when nothing announces them. */
  index: number;
  /** The lower edge of that line, when it is known. */
  top: number | null;
  /** The items follow a table header; else a document title. */
  hasTable: boolean;
}

/** Where the list of items begins: below the table header or, without one, below the document's title. */
export function receiptBodyStart(lines: ReceiptOcrLine[]): ReceiptBodyStart {
  const forms = lines.map((line) => normalizeReceiptLabel(line.text));
  const header = headerRow(lines, forms);
  const index = header >= 0 ? header : titleOf(lines, forms);
  const bottom = lines[index]?.bottom;
  return { index, top: isNumber(bottom) ? bottom : null, hasTable: header >= 0 };
}

/** "Hóa đơn chỉ xuất trong ngày" is no title: all prices stand above it. */
function titleOf(lines: ReceiptOcrLine[], forms: string[]): number {
  const title = forms.findIndex((form) => documentTitle.test(form));
  const isAtFoot = groupsAmounts(lines.slice(0, title)) && !groupsAmounts(lines.slice(title));
  return isAtFoot ? -1 : title;
}

function headerRow(lines: ReceiptOcrLine[], forms: string[]): number {
  let header = forms.findIndex((form) => itemColumn.test(form) || wholeHeaderRow.test(form));
  // A quantity and a price title side by side are a header too, even without a title over the names.
  lines.forEach((quantity, i) => {
    if (!quantityColumn.test(forms[i]!) || !hasRows(quantity)) return;
    const j = lines.findIndex(
      (price, at) =>
        at !== i &&
        priceColumn.test(forms[at]!) &&
        hasRows(price) &&
        Math.abs(middleOf(price) - middleOf(quantity)) <= 1.5 * Math.max(heightOf(price), heightOf(quantity)),
    );
    const isLower = header < 0 || quantity.top > (lines[header]?.top ?? Number.POSITIVE_INFINITY);
    if (j >= 0 && isLower) header = Math.max(i, j);
  });
  return header;
}
