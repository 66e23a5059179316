import {
  getCenterX,
  getHeight,
  getMedian,
  hasVerticalRange,
  isFiniteNumber,
  isPositioned,
  type PositionedLine,
} from '../boxes';
import { getLowestConfidence } from '../confidence';
import { isAmountText } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrElement, ReceiptOcrLine } from '../receiptTypes';

// Possible titles of the column with the item names.

const nameColumnTitles = [
  'mat hang',
  'ten mon',
  'ten hang',
  'ten san pham',
  'ten hang hoa',
  'description',
  'item',
];
const quantityColumnTitles = ['sl', 'so luong', 'qty', 'quantity'];
const priceColumnTitles = ['don gia', 'gia', 'dg', 'd.g', 'dg.', 'd.g.', 'unit price', 'price'];
const amountColumnTitles = ['thanh tien', 'ttien', 't.tien', 't tien', 'tt', 'amount', 'total'];
const allColumnTitles = new Set([
  ...nameColumnTitles,
  ...quantityColumnTitles,
  ...priceColumnTitles,
  ...amountColumnTitles,
]);

const MAX_WORDS_IN_TITLE = 4;
/** A line with more words is a paragraph, not a table row. */
const MAX_WORDS_IN_ROW = 60;

const hasOneOfTitles = (line: ReceiptOcrLine, titles: string[]) =>
  titles.includes(normalizeReceiptLabel(line.text));

export function receiptTableTokens(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const tokens = lines.flatMap(splitHeaderRow);
  const nameColumnTitle = tokens.find(
    (token) => hasOneOfTitles(token, nameColumnTitles) && hasVerticalRange(token),
  );
  if (!nameColumnTitle || !hasVerticalRange(nameColumnTitle)) return tokens;

  const titleRow = tokens
    .filter(isPositioned)
    .filter(
      (token) =>
        Math.abs(token.top - nameColumnTitle.top) <=
          2 * Math.max(getHeight(token), getHeight(nameColumnTitle)) &&
        allColumnTitles.has(normalizeReceiptLabel(token.text)),
    )
    .sort((a, b) => a.left - b.left);
  const isHeaderRow =
    titleRow.length >= 3 &&
    titleRow.some((token) => hasOneOfTitles(token, quantityColumnTitles)) &&
    titleRow.some((token) => hasOneOfTitles(token, amountColumnTitles));
  if (!isHeaderRow) return tokens;

  const columnBorders = titleRow.slice(1).map((token, index) => (titleRow[index]!.right + token.left) / 2);
  return tokens.flatMap((token) =>
    isFiniteNumber(token.top) && token.top > nameColumnTitle.bottom
      ? splitIntoCells(token, columnBorders)
      : [token],
  );
}

/** Splits a header row such as "Tên hàng SL Đơn giá" into its column titles. */
function splitHeaderRow(line: ReceiptOcrLine): ReceiptOcrLine[] {
  const words = line.elements ?? [];
  if (words.length < 3 || words.length > MAX_WORDS_IN_ROW) return [line];
  const normalizedWords = words.map((word) => normalizeReceiptLabel(word.text));
  const tokens: ReceiptOcrLine[] = [];
  let titleCount = 0;
  for (let index = 0; index < words.length; ) {
    const wordCount = countTitleWords(normalizedWords, index);
    if (wordCount > 0) titleCount += 1;
    const endIndex = index + Math.max(1, wordCount);
    tokens.push(joinWords(words.slice(index, endIndex)));
    index = endIndex;
  }
  return titleCount >= 3 ? tokens : [line];
}

/** Returns the number of words in the longest column title that starts at `index`, or 0 if there is none. */
function countTitleWords(normalizedWords: string[], index: number): number {
  for (
    let wordCount = Math.min(MAX_WORDS_IN_TITLE, normalizedWords.length - index);
    wordCount > 0;
    wordCount -= 1
  ) {
    const possibleTitle = normalizedWords
      .slice(index, index + wordCount)
      .filter((word) => word !== '')
      .join(' ');
    if (allColumnTitles.has(possibleTitle)) return wordCount;
  }
  return 0;
}

/** Splits a table row into its cells by the positions of the words. */
function splitIntoCells(token: ReceiptOcrLine, columnBorders: number[]): ReceiptOcrLine[] {
  const words = (token.elements ?? []).filter(isPositioned);
  if (words.length < 2 || token.elements!.length > MAX_WORDS_IN_ROW) return [token];
  const spaceWidth = getMedian(words.map(getHeight));
  const endsInPrice = /\d[.,]\d{3}\D*$/.test(words.at(-1)!.text);
  const cells = new Map<number, ReceiptOcrElement[]>();
  let columnIndex = 0;
  for (const [index, word] of words.entries()) {
    const isPartOfPreviousCell = index > 0 && word.left - words[index - 1]!.right < spaceWidth;
    if (!isPartOfPreviousCell || (endsInPrice && isAmountText(word.text))) {
      columnIndex = columnBorders.findIndex((border) => getCenterX(word) < border);
    }
    cells.set(columnIndex, [...(cells.get(columnIndex) ?? []), word]);
  }
  return cells.size > 1 ? [...cells.values()].map(joinWords) : [token];
}

function joinWords(words: ReceiptOcrElement[]): PositionedLine {
  return {
    text: words.map((word) => word.text).join(' '),
    left: Math.min(...words.map((word) => word.left)),
    top: Math.min(...words.map((word) => word.top)),
    right: Math.max(...words.map((word) => word.right)),
    bottom: Math.max(...words.map((word) => word.bottom)),
    confidence: getLowestConfidence(words),
  };
}
