import { columnOverlap, heightOf, isPositioned, median, type PositionedLine, rowOverlap } from '../boxes';
import { lowestConfidence } from '../confidence';
import { itemRowText, withDots } from '../itemRow';
import { isReceiptDocumentLabel, isReceiptMetadata, isReceiptSummary } from '../labels';
import { lettersOf, receiptNameHasWord } from '../letters';
import { groupsAmounts, isCodeAmongGroups, looksLikeContactAmount } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import { isUnitAlone } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { receiptLineSlopes } from './lineSlopes';
import { rewriteLines } from './replaceLines';
import { type ReceiptValueToken, type RowReading, readValues, tokensOf } from './rowValues';
import { summaryTopOf } from './summaryTop';
import { type VisualRow, visualRows } from './visualRows';

interface Kind {
  /** "priced" is a name with its own amount; "blocked" is any text that may not become part of an item. */
  kind: 'name' | 'values' | 'priced' | 'blocked';
  tokens: ReceiptValueToken[];
}
type Cell = Kind & { line: PositionedLine; y: number };
type Row = VisualRow<Kind & { line: PositionedLine }>;

/** A name, over one line or two, with its numbers beside it or below it. */
interface FoundItem {
  names: Cell[];
  values: Cell[];
  reading: RowReading | 'conflict';
  /** How sure the item can be when the receipt shows all its numbers. */
  surest: number;
}

/**
 * Reads items from creased and tilted paper: straightens the lines into the rows that the eye sees, then takes a
 * name with the numbers beside it, or with the numbers on the row below.
 */
export function receiptGeometryRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positioned = lines.filter(isPositioned);
  if (positioned.length < 2) return lines;
  const summaryTop = summaryTopOf(lines, positioned);
  const hasGroups = groupsAmounts(lines);
  const cells = positioned
    .filter((line) => line.top < summaryTop && !isUnitAlone(line.text) && !isBullet(line, positioned))
    .map((line) => ({ line, ...kindOf(line, hasGroups) }));
  const rows = visualRows(cells, receiptLineSlopes(lines));
  const rowHeight = median(cells.map(({ line }) => heightOf(line))) || 1;

  const merged = new Set<ReceiptOcrLine>();
  const rewritten = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const found of findItems(rows, rowHeight, Number.isFinite(summaryTop))) {
    const [first, ...others] = [...found.names, ...found.values].map(({ line }) => line);
    if (!first) continue;
    if (found.reading === 'conflict') {
      rewritten.set(first, { ...first, reviewIssue: 'inconsistent-item' });
      continue;
    }
    const item = itemOf(found, found.reading);
    if (isReceiptMetadata(item.text)) continue;
    rewritten.set(first, item);
    for (const line of others) merged.add(line);
  }
  return rewriteLines(lines, merged, rewritten);
}

/** Walks down the rows with the names that still wait for their numbers. */
function findItems(rows: Row[], rowHeight: number, hasSummary: boolean): FoundItem[] {
  const found: FoundItem[] = [];
  let waiting: Cell[] = [];
  let waitingY = 0;
  for (let at = 0; at < rows.length; at += 1) {
    const row = rows[at]!;
    const names = row.cells.filter(({ kind }) => kind === 'name');
    let values = row.cells.filter(({ kind }) => kind === 'values');
    const isBlocked = names.length + values.length < row.cells.length;
    const [name] = names;
    const above = waiting;
    const drop = row.y - waitingY;
    waiting = [];
    if (isBlocked || names.length > 1) continue;

    if (!name) {
      if (above.length === 0) continue;
      // The barcode of a thing may stand between its name and its numbers.
      if (values.every(({ tokens }) => tokens.length === 0)) {
        [waiting, waitingY] = [above, row.y];
        continue;
      }
      while (continuesRow(rows[at + 1], row, values, rowHeight)) {
        at += 1;
        values = [...values, ...rows[at]!.cells].sort((a, b) => a.line.left - b.line.left);
      }
      const isNear = drop >= 0.6 * rowHeight && drop <= 2.4 * rowHeight;
      const goesOn = hasSummary || rows.slice(at + 1).some(({ cells }) => cells.some(hasMoney));
      const reading = isNear ? readBelow(above, values, rowHeight, goesOn) : null;
      if (reading) found.push({ names: above, values, reading, surest: 0.85 });
    } else if (values.length === 0) {
      const isSecondLine =
        above.length === 1 &&
        drop <= 1.8 * rowHeight &&
        Math.abs(name.line.left - above[0]!.line.left) <= 4 * rowHeight;
      waiting = isSecondLine ? [...above, name] : [name];
      waitingY = row.y;
    } else if (above.length > 0 && drop <= 2 * rowHeight && hasHigherNumbers(name, values, rowHeight)) {
      waiting = [name];
      waitingY = name.y;
    } else {
      const reading = readBeside(name, values, rowHeight);
      if (reading) found.push({ names: [name], values, reading, surest: 1 });
    }
  }
  return found;
}

const hasMoney = ({ kind, tokens }: Cell) =>
  kind === 'priced' || tokens.some(({ money }) => (money ?? 0) >= 1000);

/** Numbers of one row may have come apart into several: the next one fits between those gathered so far. */
function continuesRow(next: Row | undefined, row: Row, values: Cell[], rowHeight: number): boolean {
  return (
    next !== undefined &&
    next.y - row.y <= 1.1 * rowHeight &&
    next.cells.every(
      (cell) => cell.kind === 'values' && values.every((value) => columnOverlap(value.line, cell.line) <= 0),
    )
  );
}

/** The numbers on the row under a name. */
function readBelow(names: Cell[], values: Cell[], rowHeight: number, goesOn: boolean): RowReading | null {
  const tokens = values.flatMap((value) => value.tokens);
  const start = Math.min(...names.map(({ line }) => line.left)) - 2 * rowHeight;
  if (tokens.length < 2 || values[0]!.line.left < start) return null;
  // Without sums below, a multiplication may be the end of a receipt that was cut off.
  if (!goesOn && values.some(({ line }) => /\s[xX×*]\s/.test(line.text))) return null;
  const reading = readValues(tokens, []);
  return reading === 'conflict' ? null : reading;
}

const isRightOf = (value: Cell, name: Cell, rowHeight: number) =>
  value.line.left >= name.line.right - 0.5 * rowHeight;

/** Numbers that stand higher than a name belong to the name above it. */
function hasHigherNumbers(name: Cell, values: Cell[], rowHeight: number): boolean {
  return values.some((value) => isRightOf(value, name, rowHeight) && value.y < name.y - 0.25 * rowHeight);
}

/** The numbers on a name's own row: amounts to its right, perhaps a count to its left. */
function readBeside(name: Cell, values: Cell[], rowHeight: number): RowReading | 'conflict' | null {
  const right = values.filter((value) => isRightOf(value, name, rowHeight));
  const left = values.filter(({ line }) => line.right <= name.line.left + 0.5 * rowHeight);
  const isSplit = values.every((value) => left.includes(value) || right.includes(value));
  const counts = left.flatMap((value) => value.tokens);
  if (!isSplit || right.length === 0 || !counts.every(isCount)) return null;
  return readValues(
    right.flatMap((value) => value.tokens),
    counts,
  );
}

function isBullet(line: PositionedLine, positioned: PositionedLine[]): boolean {
  return (
    /^\D$/u.test(line.text.trim()) &&
    line.left <= Math.min(...positioned.map(({ left }) => left)) + 2 * heightOf(line) &&
    positioned.some(
      (other) => other.left >= line.right && rowOverlap(other, line) > 0 && receiptNameHasWord(other.text),
    )
  );
}

const endsInRowAmount = /\|\s*\d[\d.,\s]*$/;
const endsInPrice = /(?:^|\s)\d{1,3}(?:[.,]\d{3})+\s*(?:vnd|đ|₫)?\s*$/i;
const totalWords = /\b(?:tong|total|thanh toan|phai tra|can tra)\b/;

function kindOf(line: PositionedLine, hasGroups: boolean): Kind {
  const text = line.text.trim();
  const as = (kind: Kind['kind'], tokens: ReceiptValueToken[] = []): Kind => ({ kind, tokens });
  if (line.reviewIssue || endsInRowAmount.test(text) || looksLikeContactAmount(text)) return as('blocked');
  if (hasGroups && isCodeAmongGroups(text)) return as('values');
  const tokens = tokensOf(text);
  if (tokens) return as('values', tokens);
  if (lettersOf(text).length < 3) return as('blocked');
  if (endsInPrice.test(text)) return as('priced');
  const label = normalizeReceiptLabel(text).replace(/^[^a-z0-9]+/, '');
  const isOther =
    // Above the first of the goods it would pass for the first line of its name.
    isReceiptMetadata(text, { priced: true }) ||
    isReceiptSummary(label) ||
    isReceiptDocumentLabel(label) ||
    totalWords.test(label) ||
    !receiptNameHasWord(text);
  return as(isOther ? 'blocked' : 'name');
}

/** A small number, as goods are counted; no amount. */
function isCount({ raw, money, quantity }: ReceiptValueToken): boolean {
  return (quantity !== null && money === null) || /^\d{1,3}(?:[.,]\d{1,3})?$/.test(raw);
}

function itemOf({ names, values, surest }: FoundItem, reading: RowReading): PositionedLine {
  const { quantity, unit, total, isObserved } = reading;
  const name = names.map(({ line }) => line.text.trim()).join(' ');
  const lines = [...names, ...values].map(({ line }) => line);
  const isFull = isObserved || quantity !== 1 || total === 0;
  return {
    ...names[0]!.line,
    // "Đường cát trắng 25.000" is sugar, no street.
    text: isFull ? itemRowText(name, quantity, unit, total) : `${name} ${withDots(total)}`,
    left: Math.min(...lines.map(({ left }) => left)),
    right: Math.max(...lines.map(({ right }) => right)),
    bottom: Math.max(...lines.map(({ bottom }) => bottom)),
    confidence: Math.min(isObserved ? surest : 0.55, lowestConfidence(lines)),
  };
}
