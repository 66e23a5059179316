import { getCenterY, getHeight, hasVerticalRange, isFiniteNumber } from './boxes';
import { usesThousandsSeparators } from './money';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';
import type { ReceiptOcrLine } from './receiptTypes';

const nameColumnTitle =
  /^(?:mat hang|(?:tt\s+|stt\s+)?ten\s*(?:mon|hang(?:\s*hoa)?|san\s*pham|sp)|description|item)(?:\b|$)/;
const completeHeaderRow =
  /^(?:tt\s+|stt\s+)?(?:ten|san\s*pham)\s+(?:sl|so luong|qty|dvt|don gia|gia)\b.*\b(?:sl|so luong|qty|don gia|gia|thanh\s*tien|khuyen\s*mai)\b/;
const quantityColumnTitle = /^(?:sl|s[.]l[.]?|so luong|qty|quantity)$/;
const priceColumnTitle =
  /^(?:don gia|gia(?:\s*ban)?(?:\s*\([^)]*\))?|d[.]?g[.]?|unit price|price|thanh\s*ti[eêi]n|thanh\s*tin|t[. ]?ti[eêi]n|t tren|tong|t[o0]ng|amount|total)$/;
const documentTitle =
  /^(?:hoa\s*(?:don|dn|bn)\b|phieu\s*(?:tinh|thanh|ban|mua)\b|sales\s*invo|invoice\b|receipt\b)/;

export interface ReceiptBodyStart {
  /** Index of the table header or document title above the items, or -1 if there is none. */
  index: number;
  /** Where the items start, in pixels from the top of the image, or null if this is unknown. */
  top: number | null;
  /** True if the items are below a table header. */
  hasTable: boolean;
}

/** Finds where the list of items starts. */
export function receiptBodyStart(lines: ReceiptOcrLine[]): ReceiptBodyStart {
  const normalizedLines = lines.map((line) => normalizeReceiptLabel(line.text));
  const headerIndex = findHeaderIndex(lines, normalizedLines);
  const index = headerIndex >= 0 ? headerIndex : findTitleIndex(lines, normalizedLines);
  const bottom = lines[index]?.bottom;
  return { index, top: isFiniteNumber(bottom) ? bottom : null, hasTable: headerIndex >= 0 };
}

/** Returns the index of the document title, or -1 if there is none. */
function findTitleIndex(lines: ReceiptOcrLine[], normalizedLines: string[]): number {
  const titleIndex = normalizedLines.findIndex((normalizedLine) => documentTitle.test(normalizedLine));
  const isInFooter =
    usesThousandsSeparators(lines.slice(0, titleIndex)) && !usesThousandsSeparators(lines.slice(titleIndex));
  return isInFooter ? -1 : titleIndex;
}

function findHeaderIndex(lines: ReceiptOcrLine[], normalizedLines: string[]): number {
  let headerIndex = normalizedLines.findIndex(
    (normalizedLine) => nameColumnTitle.test(normalizedLine) || completeHeaderRow.test(normalizedLine),
  );
  // A row with titles for quantity and price is a table header.
  lines.forEach((quantityTitle, quantityIndex) => {
    if (!quantityColumnTitle.test(normalizedLines[quantityIndex]!) || !hasVerticalRange(quantityTitle))
      return;
    const priceIndex = lines.findIndex(
      (priceTitle, index) =>
        index !== quantityIndex &&
        priceColumnTitle.test(normalizedLines[index]!) &&
        hasVerticalRange(priceTitle) &&
        Math.abs(getCenterY(priceTitle) - getCenterY(quantityTitle)) <=
          1.5 * Math.max(getHeight(priceTitle), getHeight(quantityTitle)),
    );
    const isBelowHeader =
      headerIndex < 0 || quantityTitle.top > (lines[headerIndex]?.top ?? Number.POSITIVE_INFINITY);
    if (priceIndex >= 0 && isBelowHeader) headerIndex = Math.max(quantityIndex, priceIndex);
  });
  return headerIndex;
}
