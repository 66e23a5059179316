import { getCenterX, getCenterY, getHeight, isPositioned, type PositionedLine } from '../boxes';
import { getLowestConfidence } from '../confidence';
import { formatItemRow, isItemRow, matchesTotal } from '../itemRow';
import { isReceiptLabel, isReceiptSummary } from '../labels';
import { getLetters } from '../letters';
import { parseReceiptItemMoney } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import { isUnitOfMeasure, isValidQuantity, parseQuantity } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { replaceLines } from './replaceLines';
import { orderedColumn } from './tableColumns';

const quantityTitle = /^(?:sl|s\.l\.?|so luong|qty|quantity)$/;
/** Matches titles of the amount column, including misread ones such as "Thanh tin". */
const amountTitle = /^(?:thanh\s*(?:ti[ei]n|tin)|t[. ]?ti[ei]n|t[o0]ng|amount|total)$/;

/** Reads items from till receipts that have column titles for quantity and amount, but not for the names. */
export function receiptPosRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positionedLines = lines.filter(isPositioned);
  const removedLines = new Set<ReceiptOcrLine>();
  const lineReplacements = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const quantityTitleLine of positionedLines) {
    if (!quantityTitle.test(normalizeReceiptLabel(quantityTitleLine.text))) continue;
    const amountTitleLines = positionedLines.filter(
      (line) =>
        line.left > quantityTitleLine.right &&
        Math.abs(getCenterY(line) - getCenterY(quantityTitleLine)) <= 2 * getHeight(quantityTitleLine) &&
        amountTitle.test(normalizeReceiptLabel(line.text)),
    );
    if (amountTitleLines.length !== 1) continue;
    const unitOfMeasureTitle = positionedLines.find(
      (line) =>
        Math.abs(getCenterY(line) - getCenterY(quantityTitleLine)) <= 2 * getHeight(quantityTitleLine) &&
        orderedColumn(line.text) === 'measure',
    );
    const header = { quantity: quantityTitleLine, amount: amountTitleLines[0]! };
    const bodyBottom = Math.min(
      ...positionedLines
        .filter((line) => line.top > quantityTitleLine.bottom && isReceiptSummary(line.text))
        .map((line) => line.top),
    );
    const bodyTop = Math.max(quantityTitleLine.bottom, header.amount.bottom);
    const bodyLines = positionedLines.filter(
      (line) => line.top > bodyTop && line.top < bodyBottom && !removedLines.has(line),
    );
    const unitOfMeasureCells = unitOfMeasureTitle ? findCellsUnder(unitOfMeasureTitle, bodyLines) : [];
    const isAlreadyUsed = (line: PositionedLine) =>
      removedLines.has(line) || lineReplacements.has(line) || unitOfMeasureCells.includes(line);
    for (const amount of bodyLines) {
      const row = parseRow(amount, header, bodyLines, isAlreadyUsed);
      if (!row) continue;
      lineReplacements.set(row.name, row.item);
      for (const cell of row.cells) removedLines.add(cell);
    }
  }
  return replaceLines(lines, removedLines, lineReplacements);
}

/** Returns the cells below a column title. */
function findCellsUnder(title: PositionedLine, bodyLines: PositionedLine[]): PositionedLine[] {
  const [left, right] = [title.left - getHeight(title), title.right + getHeight(title)];
  const isFirstColumn = bodyLines.every((line) => line.left >= left);
  return isFirstColumn ? [] : bodyLines.filter((line) => line.left >= left && line.right <= right);
}

interface ParsedRow {
  name: PositionedLine;
  item: ReceiptOcrLine;
  cells: PositionedLine[];
}

function parseRow(
  amount: PositionedLine,
  header: { quantity: PositionedLine; amount: PositionedLine },
  bodyLines: PositionedLine[],
  isAlreadyUsed: (line: PositionedLine) => boolean,
): ParsedRow | null {
  const titleHeight = getHeight(header.quantity);
  if (getCenterX(amount) < header.amount.left - titleHeight) return null;
  const total = parseReceiptItemMoney(amount.text);
  if (total === null) return null;

  const maxDistance = Math.max(getHeight(amount), titleHeight);
  const rowY = getCenterY(amount) - (getCenterY(header.amount) - getCenterY(header.quantity));
  const rowCells = bodyLines.filter(
    (line) => line !== amount && Math.abs(getCenterY(line) - rowY) <= 1.25 * maxDistance,
  );
  const quantityCells = rowCells.filter(
    (line) =>
      line.left >= header.quantity.left - titleHeight &&
      line.right < header.quantity.right + 2 * titleHeight &&
      parseQuantity(line.text) !== null,
  );
  const priceCells = rowCells.filter(
    (line) =>
      line.left > header.quantity.right + titleHeight &&
      line.right < header.amount.left &&
      parseUnitPrice(line.text) !== null,
  );
  if (quantityCells.length !== 1 || priceCells.length > 1) return null;

  const quantity = parseQuantity(quantityCells[0]!.text)!;
  // Some supermarkets print the unit price before the quantity.
  const priceCellBeforeQuantity = rowCells.find(
    (line) =>
      line.right <= quantityCells[0]!.left &&
      matchesTotal(quantity, parseReceiptItemMoney(line.text) ?? 0, total),
  );
  const priceCell = priceCells[0] ?? priceCellBeforeQuantity;
  const unitPrice = priceCell ? parseUnitPrice(priceCell.text)! : total / quantity;
  if (
    !isValidQuantity(quantity) ||
    !Number.isSafeInteger(unitPrice) ||
    !matchesTotal(quantity, unitPrice, total)
  )
    return null;

  const name = findNameNear(
    rowY,
    maxDistance,
    priceCell !== undefined,
    bodyLines.filter((line) => line.left < (priceCell ?? amount).left && !isAlreadyUsed(line)),
  );
  if (!name) return null;
  const cells = [amount, ...quantityCells, ...(priceCell ? [priceCell] : [])];
  return {
    name,
    cells,
    item: {
      ...name,
      text: formatItemRow(name.text, quantity, unitPrice, total),
      right: amount.right,
      confidence: Math.min(priceCell ? 1 : 0.55, getLowestConfidence([name, ...cells])),
    },
  };
}

/** Reads a unit price such as "14.000", "14.000 (VAT 8%)" or "Hộp 14.000" (box). */
function parseUnitPrice(text: string): number | null {
  const priceText = text.replace(/\(vat[^()]*\)\s*$/i, '').trim();
  const words = priceText.split(/\s+/);
  return parseReceiptItemMoney(priceText) ?? (words.length === 2 ? parseReceiptItemMoney(words[1]!) : null);
}

/** Returns the item name that is closest to a row, or null if two names are equally close. */
function findNameNear(
  rowY: number,
  maxDistance: number,
  hasAllNumbers: boolean,
  lines: PositionedLine[],
): PositionedLine | null {
  const getDistanceToRow = (line: PositionedLine) => Math.abs(getCenterY(line) - rowY);
  const [nearest, second] = lines
    .filter(
      (line) =>
        getCenterY(line) - rowY <= 0.5 * maxDistance &&
        rowY - getCenterY(line) <=
          2 * (hasAllNumbers ? Math.max(maxDistance, getHeight(line)) : maxDistance) &&
        getLetters(line.text).length >= 3 &&
        !isItemRow(line.text) &&
        !isUnitOfMeasure(line.text) &&
        !isReceiptLabel(line.text, { isName: true }),
    )
    .sort((a, b) => getDistanceToRow(a) - getDistanceToRow(b));
  if (!nearest) return null;
  const isSecondEquallyClose =
    second && Math.abs(getCenterY(second) - getCenterY(nearest)) < 0.25 * maxDistance;
  return isSecondEquallyClose ? null : nearest;
}
