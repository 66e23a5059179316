import { centreOf, hasRows, heightOf, isNumber, isPositioned, median, type PositionedLine } from '../boxes';
import { lowestConfidence } from '../confidence';
import { isMoneyCell } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrElement, ReceiptOcrLine } from '../receiptTypes';

// Recognisers often return a whole table row as one line with its words. Here such lines fall apart into one
// entry a column, so that the table can be read cell by cell.

const nameTitles = ['mat hang', 'ten mon', 'ten hang', 'ten san pham', 'ten hang hoa', 'description', 'item'];
const quantityTitles = ['sl', 'so luong', 'qty', 'quantity'];
const unitTitles = ['don gia', 'gia', 'dg', 'd.g', 'dg.', 'd.g.', 'unit price', 'price'];
const amountTitles = ['thanh tien', 'ttien', 't.tien', 't tien', 'tt', 'amount', 'total'];
const headerTitles = new Set([...nameTitles, ...quantityTitles, ...unitTitles, ...amountTitles]);

const MOST_WORDS_IN_TITLE = 4;
/** More words than that are a paragraph. */
const MOST_WORDS_IN_ROW = 60;

const isTitle = (line: ReceiptOcrLine, titles: string[]) => titles.includes(normalizeReceiptLabel(line.text));

export function receiptTableTokens(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const entries = lines.flatMap(splitHeader);
  const anchor = entries.find((entry) => isTitle(entry, nameTitles) && hasRows(entry));
  if (!anchor || !hasRows(anchor)) return entries;

  const band = entries
    .filter(isPositioned)
    .filter(
      (entry) =>
        Math.abs(entry.top - anchor.top) <= 2 * Math.max(heightOf(entry), heightOf(anchor)) &&
        headerTitles.has(normalizeReceiptLabel(entry.text)),
    )
    .sort((a, b) => a.left - b.left);
  const isHeader =
    band.length >= 3 &&
    band.some((entry) => isTitle(entry, quantityTitles)) &&
    band.some((entry) => isTitle(entry, amountTitles));
  if (!isHeader) return entries;

  const borders = band.slice(1).map((entry, index) => (band[index]!.right + entry.left) / 2);
  return entries.flatMap((entry) =>
    isNumber(entry.top) && entry.top > anchor.bottom ? splitCells(entry, borders) : [entry],
  );
}

/** A header row in one line becomes its titles: "Tên hàng SL Đơn giá" is three of them. */
function splitHeader(line: ReceiptOcrLine): ReceiptOcrLine[] {
  const words = line.elements ?? [];
  if (words.length < 3 || words.length > MOST_WORDS_IN_ROW) return [line];
  const forms = words.map((word) => normalizeReceiptLabel(word.text));
  const tokens: ReceiptOcrLine[] = [];
  let titles = 0;
  for (let at = 0; at < words.length; ) {
    const length = titleLength(forms, at);
    if (length > 0) titles += 1;
    const end = at + Math.max(1, length);
    tokens.push(tokenOf(words.slice(at, end)));
    at = end;
  }
  return titles >= 3 ? tokens : [line];
}

/** How many words from here on are a title, the longest title first; 0 when there is none. */
function titleLength(forms: string[], at: number): number {
  for (let length = Math.min(MOST_WORDS_IN_TITLE, forms.length - at); length > 0; length -= 1) {
    const form = forms
      .slice(at, at + length)
      .filter((word) => word !== '')
      .join(' ');
    if (headerTitles.has(form)) return length;
  }
  return 0;
}

/**
 * Words go to the column they stand in, but a name longer than its column stays in one piece: words parted by no
 * more than a blank belong together, save the numbers of a row that ends in its price.
 */
function splitCells(entry: ReceiptOcrLine, borders: number[]): ReceiptOcrLine[] {
  const words = (entry.elements ?? []).filter(isPositioned);
  if (words.length < 2 || entry.elements!.length > MOST_WORDS_IN_ROW) return [entry];
  const blank = median(words.map(heightOf));
  const hasPrice = /\d[.,]\d{3}\D*$/.test(words.at(-1)!.text);
  const cells = new Map<number, ReceiptOcrElement[]>();
  let column = 0;
  for (const [at, word] of words.entries()) {
    const isNext = at > 0 && word.left - words[at - 1]!.right < blank;
    if (!isNext || (hasPrice && isMoneyCell(word.text))) {
      column = borders.findIndex((border) => centreOf(word) < border);
    }
    cells.set(column, [...(cells.get(column) ?? []), word]);
  }
  return cells.size > 1 ? [...cells.values()].map(tokenOf) : [entry];
}

function tokenOf(words: ReceiptOcrElement[]): PositionedLine {
  return {
    text: words.map((word) => word.text).join(' '),
    left: Math.min(...words.map((word) => word.left)),
    top: Math.min(...words.map((word) => word.top)),
    right: Math.max(...words.map((word) => word.right)),
    bottom: Math.max(...words.map((word) => word.bottom)),
    confidence: lowestConfidence(words),
  };
}
