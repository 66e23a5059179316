import {
  getHeight,
  getHorizontalOverlap,
  getMedian,
  getVerticalOverlap,
  isPositioned,
  type PositionedLine,
} from '../boxes';
import { getLowestConfidence } from '../confidence';
import { formatItemRow, formatWithDots } from '../itemRow';
import { isReceiptDocumentLabel, isReceiptMetadata, isReceiptSummary } from '../labels';
import { getLetters, receiptNameHasWord } from '../letters';
import { isYearOrCode, looksLikeContactAmount, usesThousandsSeparators } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import { isUnitOfMeasure } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { receiptLineSlopes } from './lineSlopes';
import { replaceLines } from './replaceLines';
import { type ReceiptValueToken, type RowValues, readValues, tokensOf } from './rowValues';
import { findSummaryTop } from './summaryTop';
import { groupIntoRows, type VisualRow } from './visualRows';

interface CellContent {
  /** `priced` is a name with its amount, and `blocked` is a text that can't be part of an item. */
  kind: 'name' | 'values' | 'priced' | 'blocked';
  tokens: ReceiptValueToken[];
}
type Cell = CellContent & { line: PositionedLine; y: number };
type Row = VisualRow<CellContent & { line: PositionedLine }>;

/** The cells that show one item: its name and its numbers. */
interface FoundItem {
  nameCells: Cell[];
  valueCells: Cell[];
  rowValues: RowValues | 'conflict';
  /** The confidence of the item can't be higher than this value. */
  maxConfidence: number;
}

/** Reads the items of a receipt, even if it is creased or tilted. */
export function receiptGeometryRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positionedLines = lines.filter(isPositioned);
  if (positionedLines.length < 2) return lines;
  const summaryTop = findSummaryTop(lines, positionedLines);
  const hasThousandsSeparators = usesThousandsSeparators(lines);
  const cells = positionedLines
    .filter(
      (line) => line.top < summaryTop && !isUnitOfMeasure(line.text) && !isBullet(line, positionedLines),
    )
    .map((line) => ({ line, ...classifyCell(line, hasThousandsSeparators) }));
  const rows = groupIntoRows(cells, receiptLineSlopes(lines));
  const rowHeight = getMedian(cells.map(({ line }) => getHeight(line))) || 1;

  const removedLines = new Set<ReceiptOcrLine>();
  const lineReplacements = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const foundItem of findItems(rows, rowHeight, Number.isFinite(summaryTop))) {
    const [first, ...others] = [...foundItem.nameCells, ...foundItem.valueCells].map(({ line }) => line);
    if (!first) continue;
    if (foundItem.rowValues === 'conflict') {
      lineReplacements.set(first, { ...first, reviewIssue: 'inconsistent-item' });
      continue;
    }
    const item = createItemLine(foundItem, foundItem.rowValues);
    if (isReceiptMetadata(item.text)) continue;
    lineReplacements.set(first, item);
    for (const line of others) removedLines.add(line);
  }
  return replaceLines(lines, removedLines, lineReplacements);
}

/** Combines each item name with its numbers. */
function findItems(rows: Row[], rowHeight: number, hasSummary: boolean): FoundItem[] {
  const foundItems: FoundItem[] = [];
  let nameCellsWithoutNumbers: Cell[] = [];
  let previousRowY = 0;
  for (let rowIndex = 0; rowIndex < rows.length; rowIndex += 1) {
    const row = rows[rowIndex]!;
    const nameCells = row.cells.filter(({ kind }) => kind === 'name');
    let valueCells = row.cells.filter(({ kind }) => kind === 'values');
    const hasCellOfOtherKind = nameCells.length + valueCells.length < row.cells.length;
    const [name] = nameCells;
    const nameCellsAbove = nameCellsWithoutNumbers;
    const distanceToPreviousRow = row.y - previousRowY;
    nameCellsWithoutNumbers = [];
    if (hasCellOfOtherKind || nameCells.length > 1) continue;

    if (!name) {
      if (nameCellsAbove.length === 0) continue;
      // A barcode can be printed between a name and its numbers.
      if (valueCells.every(({ tokens }) => tokens.length === 0)) {
        [nameCellsWithoutNumbers, previousRowY] = [nameCellsAbove, row.y];
        continue;
      }
      while (isPartOfSameRow(rows[rowIndex + 1], row, valueCells, rowHeight)) {
        rowIndex += 1;
        valueCells = [...valueCells, ...rows[rowIndex]!.cells].sort((a, b) => a.line.left - b.line.left);
      }
      const isNearName = distanceToPreviousRow >= 0.6 * rowHeight && distanceToPreviousRow <= 2.4 * rowHeight;
      const hasAmountsBelow =
        hasSummary || rows.slice(rowIndex + 1).some(({ cells }) => cells.some(hasAmount));
      const rowValues = isNearName
        ? readNumbersBelowName(nameCellsAbove, valueCells, rowHeight, hasAmountsBelow)
        : null;
      if (rowValues)
        foundItems.push({ nameCells: nameCellsAbove, valueCells, rowValues, maxConfidence: 0.85 });
    } else if (valueCells.length === 0) {
      const isSecondNameLine =
        nameCellsAbove.length === 1 &&
        distanceToPreviousRow <= 1.8 * rowHeight &&
        Math.abs(name.line.left - nameCellsAbove[0]!.line.left) <= 4 * rowHeight;
      nameCellsWithoutNumbers = isSecondNameLine ? [...nameCellsAbove, name] : [name];
      previousRowY = row.y;
    } else if (
      nameCellsAbove.length > 0 &&
      distanceToPreviousRow <= 2 * rowHeight &&
      hasNumbersAboveName(name, valueCells, rowHeight)
    ) {
      nameCellsWithoutNumbers = [name];
      previousRowY = name.y;
    } else {
      const rowValues = readNumbersBesideName(name, valueCells, rowHeight);
      if (rowValues) foundItems.push({ nameCells: [name], valueCells, rowValues, maxConfidence: 1 });
    }
  }
  return foundItems;
}

const hasAmount = ({ kind, tokens }: Cell) =>
  kind === 'priced' || tokens.some(({ money }) => (money ?? 0) >= 1000);

/** True if two rows are so close that they are one row of the receipt. */
function isPartOfSameRow(next: Row | undefined, row: Row, values: Cell[], rowHeight: number): boolean {
  return (
    next !== undefined &&
    next.y - row.y <= 1.1 * rowHeight &&
    next.cells.every(
      (cell) =>
        cell.kind === 'values' && values.every((value) => getHorizontalOverlap(value.line, cell.line) <= 0),
    )
  );
}

/** Reads the numbers on the row below a name. Returns null if they don't belong to an item. */
function readNumbersBelowName(
  names: Cell[],
  values: Cell[],
  rowHeight: number,
  hasAmountsBelow: boolean,
): RowValues | null {
  const tokens = values.flatMap((value) => value.tokens);
  const minNumberLeft = Math.min(...names.map(({ line }) => line.left)) - 2 * rowHeight;
  if (tokens.length < 2 || values[0]!.line.left < minNumberLeft) return null;
  // If "2 x 15.000" is the last amount on the photo, the total of the item is probably cut off.
  if (!hasAmountsBelow && values.some(({ line }) => /\s[xX×*]\s/.test(line.text))) return null;
  const rowValues = readValues(tokens, []);
  return rowValues === 'conflict' ? null : rowValues;
}

const isValueRightOfName = (value: Cell, name: Cell, rowHeight: number) =>
  value.line.left >= name.line.right - 0.5 * rowHeight;

/** True if the numbers on the right belong to the previous name. */
function hasNumbersAboveName(name: Cell, values: Cell[], rowHeight: number): boolean {
  return values.some(
    (value) => isValueRightOfName(value, name, rowHeight) && value.y < name.y - 0.25 * rowHeight,
  );
}

/** Reads the amounts to the right of a name and the quantity to its left. */
function readNumbersBesideName(name: Cell, values: Cell[], rowHeight: number): RowValues | 'conflict' | null {
  const cellsOnRight = values.filter((value) => isValueRightOfName(value, name, rowHeight));
  const cellsOnLeft = values.filter(({ line }) => line.right <= name.line.left + 0.5 * rowHeight);
  const areAllBesideName = values.every(
    (value) => cellsOnLeft.includes(value) || cellsOnRight.includes(value),
  );
  const quantityTokens = cellsOnLeft.flatMap((value) => value.tokens);
  if (!areAllBesideName || cellsOnRight.length === 0 || !quantityTokens.every(canBeQuantity)) return null;
  return readValues(
    cellsOnRight.flatMap((value) => value.tokens),
    quantityTokens,
  );
}

function isBullet(line: PositionedLine, positionedLines: PositionedLine[]): boolean {
  return (
    /^\D$/u.test(line.text.trim()) &&
    line.left <= Math.min(...positionedLines.map(({ left }) => left)) + 2 * getHeight(line) &&
    positionedLines.some(
      (other) =>
        other.left >= line.right && getVerticalOverlap(other, line) > 0 && receiptNameHasWord(other.text),
    )
  );
}

const endsInAmountAfterBar = /\|\s*\d[\d.,\s]*$/;
const endsInPrice = /(?:^|\s)\d{1,3}(?:[.,]\d{3})+\s*(?:vnd|đ|₫)?\s*$/i;
const totalWords = /\b(?:tong|total|thanh toan|phai tra|can tra)\b/;

function classifyCell(line: PositionedLine, hasThousandsSeparators: boolean): CellContent {
  const text = line.text.trim();
  const createCellContent = (kind: CellContent['kind'], tokens: ReceiptValueToken[] = []): CellContent => ({
    kind,
    tokens,
  });
  if (line.reviewIssue || endsInAmountAfterBar.test(text) || looksLikeContactAmount(text))
    return createCellContent('blocked');
  if (hasThousandsSeparators && isYearOrCode(text)) return createCellContent('values');
  const tokens = tokensOf(text);
  if (tokens) return createCellContent('values', tokens);
  if (getLetters(text).length < 3) return createCellContent('blocked');
  if (endsInPrice.test(text)) return createCellContent('priced');
  const label = normalizeReceiptLabel(text).replace(/^[^a-z0-9]+/, '');
  const isExcludedLabel =
    // A line such as "Mã GD: 99887" is not part of an item name.
    isReceiptMetadata(text, { priced: true }) ||
    isReceiptSummary(label) ||
    isReceiptDocumentLabel(label) ||
    totalWords.test(label) ||
    !receiptNameHasWord(text);
  return createCellContent(isExcludedLabel ? 'blocked' : 'name');
}

/** True if the number is small enough to be a quantity. */
function canBeQuantity({ raw, money, quantity }: ReceiptValueToken): boolean {
  return (quantity !== null && money === null) || /^\d{1,3}(?:[.,]\d{1,3})?$/.test(raw);
}

function createItemLine(
  { nameCells, valueCells, maxConfidence }: FoundItem,
  rowValues: RowValues,
): PositionedLine {
  const { quantity, unit, total, showsUnitPrice } = rowValues;
  const itemName = nameCells.map(({ line }) => line.text.trim()).join(' ');
  const lines = [...nameCells, ...valueCells].map(({ line }) => line);
  const needsQuantityAndPrice = showsUnitPrice || quantity !== 1 || total === 0;
  return {
    ...nameCells[0]!.line,
    // The price gets a dot, so that "Đường cát trắng 25000" (white sugar) doesn't look like an address.
    text: needsQuantityAndPrice
      ? formatItemRow(itemName, quantity, unit, total)
      : `${itemName} ${formatWithDots(total)}`,
    left: Math.min(...lines.map(({ left }) => left)),
    right: Math.max(...lines.map(({ right }) => right)),
    bottom: Math.max(...lines.map(({ bottom }) => bottom)),
    confidence: Math.min(showsUnitPrice ? maxConfidence : 0.55, getLowestConfidence(lines)),
  };
}
