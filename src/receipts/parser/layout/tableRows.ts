import { getCenterX, getCenterY, getHeight, isPositioned, type PositionedLine } from '../boxes';
import { formatItemRow, matchesTotal } from '../itemRow';
import { hasLetter } from '../letters';
import { isAmountText, parseReceiptItemMoney } from '../money';
import { isValidQuantity, parseQuantity } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { orderedTableRows } from './plainTextTable';
import { replaceLines } from './replaceLines';
import { normalizeCellText, orderedColumn, type TableColumn } from './tableColumns';
import { receiptTableTokens } from './tableTokens';

/** Reads the items from tables that have column titles. */
export function receiptTableRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const tokens = receiptTableTokens(lines);
  const removedLines = new Set<ReceiptOcrLine>();
  const lineReplacements = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  const positionedTokens = tokens.filter(isPositioned);
  for (const nameTitle of positionedTokens) {
    if (orderedColumn(nameTitle.text) !== 'name') continue;
    const table = findTableUnder(nameTitle, positionedTokens, removedLines);
    for (const amount of table?.amounts ?? []) readRow(amount, table!, removedLines, lineReplacements);
  }
  return orderedTableRows(replaceLines(tokens, removedLines, lineReplacements));
}

interface Cell {
  line: PositionedLine;
  /** The vertical position of the cell on a straight photo, in pixels. */
  alignedY: number;
}
interface AmountCell extends Cell {
  names: PositionedLine[];
}
interface Table {
  quantities: Cell[];
  unitPrices: Cell[];
  amounts: AmountCell[];
}

const tableEndLabel = /^(?:tong|total|subtotal|tien hang|tien thue|tien thanh toan|so tien bang chu)\b/;

function findTableUnder(
  nameTitle: PositionedLine,
  positionedTokens: PositionedLine[],
  removedLines: ReadonlySet<ReceiptOcrLine>,
): Table | null {
  const titleHeight = getHeight(nameTitle);
  const titleRow = positionedTokens
    .filter(
      (token) =>
        Math.abs(getCenterY(token) - getCenterY(nameTitle)) <= 1.5 * titleHeight &&
        orderedColumn(token.text) !== null,
    )
    .sort((a, b) => a.left - b.left);
  const findSingleTitle = (column: TableColumn) => {
    const matchingTitles = titleRow.filter((token) => orderedColumn(token.text) === column);
    return matchingTitles.length === 1 ? matchingTitles[0] : undefined;
  };
  const [quantity, unitPrice, total] = [
    findSingleTitle('quantity'),
    findSingleTitle('unit'),
    findSingleTitle('total'),
  ];
  if (!quantity || !unitPrice || !total) return null;

  const isBelow = (token: PositionedLine) => token.top > nameTitle.bottom;
  const tableEndY = Math.min(
    ...positionedTokens
      .filter((token) => isBelow(token) && tableEndLabel.test(normalizeCellText(token.text)))
      .map(({ top }) => top),
  );
  const bodyTokens = positionedTokens.filter(
    (token) => isBelow(token) && token.top < tableEndY && !removedLines.has(token),
  );

  const findColumnCells = (columnTitle: PositionedLine): Cell[] => {
    const titleIndex = titleRow.indexOf(columnTitle);
    const [before, after] = [titleRow[titleIndex - 1], titleRow[titleIndex + 1]];
    const columnLeft = before ? (before.right + columnTitle.left) / 2 : Number.NEGATIVE_INFINITY;
    const columnRight = after ? (columnTitle.right + after.left) / 2 : Number.POSITIVE_INFINITY;
    const titleOffset = getCenterY(columnTitle) - getCenterY(nameTitle);
    return bodyTokens
      .filter((token) => getCenterX(token) >= columnLeft && getCenterX(token) < columnRight)
      .map((line) => ({ line, alignedY: getCenterY(line) - titleOffset }));
  };

  const amounts = findColumnCells(total)
    .filter(({ line }) => isAmountText(line.text))
    .map((cell) => ({ ...cell, names: [] as PositionedLine[] }));
  const titleIndex = titleRow.indexOf(nameTitle);
  const nameColumnLeft = titleRow[titleIndex - 1]?.right ?? nameTitle.left - 2 * titleHeight;
  const nameColumnRight = titleRow[titleIndex + 1]
    ? (nameTitle.right + titleRow[titleIndex + 1]!.left) / 2
    : quantity.left;
  for (const token of bodyTokens) {
    const isNameCell =
      token.left >= nameColumnLeft - 0.25 * titleHeight &&
      getCenterX(token) < nameColumnRight &&
      hasLetter(token.text);
    if (isNameCell) findAmountForName(token, amounts)?.names.push(token);
  }
  return { quantities: findColumnCells(quantity), unitPrices: findColumnCells(unitPrice), amounts };
}

/** Returns the amount on the same row as the name, or null if two amounts are equally near. */
function findAmountForName(name: PositionedLine, amounts: AmountCell[]): AmountCell | null {
  const getDistanceToName = (amount: AmountCell) => Math.abs(amount.alignedY - getCenterY(name));
  const [nearest, second] = [...amounts].sort((a, b) => getDistanceToName(a) - getDistanceToName(b));
  if (!nearest || getDistanceToName(nearest) > Math.max(getHeight(nearest.line), getHeight(name)))
    return null;
  return second && getDistanceToName(second) - getDistanceToName(nearest) <= 2 ? null : nearest;
}

function readRow(
  amount: AmountCell,
  table: Table,
  removedLines: Set<ReceiptOcrLine>,
  lineReplacements: Map<ReceiptOcrLine, ReceiptOcrLine>,
): void {
  const isOnSameRow = ({ line, alignedY }: Cell) =>
    Math.abs(alignedY - amount.alignedY) <= 0.85 * Math.max(getHeight(line), getHeight(amount.line));
  const priceCells = table.unitPrices.filter(isOnSameRow);
  const quantityCells = table.quantities.filter(isOnSameRow);
  const total = parseAmountCell(amount.line.text);
  if (priceCells.length > 1 || quantityCells.length > 1 || total === null) return;

  const printedPrice = priceCells[0] ? parseAmountCell(priceCells[0].line.text) : null;
  const printedQuantity = quantityCells[0] ? parseQuantity(quantityCells[0].line.text) : null;
  const quantity = printedQuantity ?? (printedPrice ? Math.round(total / printedPrice) : null);
  const unitPrice = printedPrice ?? (quantity ? total / quantity : null);
  if (quantity === null || unitPrice === null) return;

  const names = [...amount.names].sort((a, b) => a.top - b.top);
  const isRowConsistent = Number.isSafeInteger(unitPrice) && matchesTotal(quantity, unitPrice, total);
  const firstNameLine = isRowConsistent ? names[0] : amount.names[0];
  if (!firstNameLine) return;
  if (!isRowConsistent) {
    if (total > 0 && quantity > 0)
      lineReplacements.set(firstNameLine, { ...firstNameLine, reviewIssue: 'inconsistent-item' });
    return;
  }
  if (!isValidQuantity(quantity)) return;
  const isPriceOrQuantityInferred = printedPrice === null || printedQuantity === null;
  lineReplacements.set(firstNameLine, {
    ...firstNameLine,
    text: formatItemRow(names.map((name) => name.text).join(' '), quantity, unitPrice, total),
    right: amount.line.right,
    ...(isPriceOrQuantityInferred && { confidence: 0.55 }),
  });
  const cells = [amount, ...priceCells, ...quantityCells].map(({ line }) => line);
  for (const line of [...names.slice(1), ...cells]) removedLines.add(line);
}

/** Reads the amount in a table cell. Vertical lines of the table ("|") are ignored. */
function parseAmountCell(text: string): number | null {
  const amountText = text.replace(/^[|│\s]+|[|│\s]+$/g, '');
  return isAmountText(amountText) ? parseReceiptItemMoney(amountText) : null;
}
