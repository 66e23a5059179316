import { centreOf, heightOf, isPositioned, middleOf, type PositionedLine } from '../boxes';
import { addsUp, itemRowText } from '../itemRow';
import { hasLetter } from '../letters';
import { isMoneyCell, parseReceiptItemMoney } from '../money';
import { isPossibleQuantity, readQuantity } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { orderedTableRows } from './plainTextTable';
import { rewriteLines } from './replaceLines';
import { cellForm, orderedColumn, type TableColumn } from './tableColumns';
import { receiptTableTokens } from './tableTokens';

/** Reads item tables that stand under a row of column titles, from boxes or from plain text. */
export function receiptTableRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const entries = receiptTableTokens(lines);
  const merged = new Set<ReceiptOcrLine>();
  const rewritten = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  const positioned = entries.filter(isPositioned);
  for (const title of positioned) {
    if (orderedColumn(title.text) !== 'name') continue;
    const table = tableUnder(title, positioned, merged);
    for (const amount of table?.amounts ?? []) readRow(amount, table!, merged, rewritten);
  }
  return orderedTableRows(rewriteLines(entries, merged, rewritten));
}

interface Cell {
  line: PositionedLine;
  /** Middle of the cell, shifted by as much as its column's title stands off the name title. */
  y: number;
}
interface AmountCell extends Cell {
  names: PositionedLine[];
}
interface Table {
  quantities: Cell[];
  units: Cell[];
  amounts: AmountCell[];
}

const tableEnd = /^(?:tong|total|subtotal|tien hang|tien thue|tien thanh toan|so tien bang chu)\b/;

function tableUnder(
  title: PositionedLine,
  positioned: PositionedLine[],
  merged: ReadonlySet<ReceiptOcrLine>,
): Table | null {
  const height = heightOf(title);
  const band = positioned
    .filter(
      (entry) =>
        Math.abs(middleOf(entry) - middleOf(title)) <= 1.5 * height && orderedColumn(entry.text) !== null,
    )
    .sort((a, b) => a.left - b.left);
  const only = (column: TableColumn) => {
    const found = band.filter((entry) => orderedColumn(entry.text) === column);
    return found.length === 1 ? found[0] : undefined;
  };
  const [quantity, unit, total] = [only('quantity'), only('unit'), only('total')];
  if (!quantity || !unit || !total) return null;

  const isBelow = (entry: PositionedLine) => entry.top > title.bottom;
  const end = Math.min(
    ...positioned
      .filter((entry) => isBelow(entry) && tableEnd.test(cellForm(entry.text)))
      .map(({ top }) => top),
  );
  const body = positioned.filter((entry) => isBelow(entry) && entry.top < end && !merged.has(entry));

  const columnOf = (heading: PositionedLine): Cell[] => {
    const at = band.indexOf(heading);
    const [before, after] = [band[at - 1], band[at + 1]];
    const start = before ? (before.right + heading.left) / 2 : Number.NEGATIVE_INFINITY;
    const stop = after ? (heading.right + after.left) / 2 : Number.POSITIVE_INFINITY;
    const skew = middleOf(heading) - middleOf(title);
    return body
      .filter((entry) => centreOf(entry) >= start && centreOf(entry) < stop)
      .map((line) => ({ line, y: middleOf(line) - skew }));
  };

  const amounts = columnOf(total)
    .filter(({ line }) => isMoneyCell(line.text))
    .map((cell) => ({ ...cell, names: [] as PositionedLine[] }));
  const at = band.indexOf(title);
  const nameStart = band[at - 1]?.right ?? title.left - 2 * height;
  const nameEnd = band[at + 1] ? (title.right + band[at + 1]!.left) / 2 : quantity.left;
  for (const entry of body) {
    const isName =
      entry.left >= nameStart - 0.25 * height && centreOf(entry) < nameEnd && hasLetter(entry.text);
    if (isName) amountBeside(entry, amounts)?.names.push(entry);
  }
  return { quantities: columnOf(quantity), units: columnOf(unit), amounts };
}

/** The amount on a name's row, none when two of them are about as near. */
function amountBeside(name: PositionedLine, amounts: AmountCell[]): AmountCell | null {
  const distance = (amount: AmountCell) => Math.abs(amount.y - middleOf(name));
  const [nearest, second] = [...amounts].sort((a, b) => distance(a) - distance(b));
  if (!nearest || distance(nearest) > Math.max(heightOf(nearest.line), heightOf(name))) return null;
  return second && distance(second) - distance(nearest) <= 2 ? null : nearest;
}

function readRow(
  amount: AmountCell,
  table: Table,
  merged: Set<ReceiptOcrLine>,
  rewritten: Map<ReceiptOcrLine, ReceiptOcrLine>,
): void {
  const onRow = ({ line, y }: Cell) =>
    Math.abs(y - amount.y) <= 0.85 * Math.max(heightOf(line), heightOf(amount.line));
  const units = table.units.filter(onRow);
  const quantities = table.quantities.filter(onRow);
  const total = moneyIn(amount.line.text);
  if (units.length > 1 || quantities.length > 1 || total === null) return;

  const writtenUnit = units[0] ? moneyIn(units[0].line.text) : null;
  const writtenQuantity = quantities[0] ? readQuantity(quantities[0].line.text) : null;
  const quantity = writtenQuantity ?? (writtenUnit ? Math.round(total / writtenUnit) : null);
  const unit = writtenUnit ?? (quantity ? total / quantity : null);
  if (quantity === null || unit === null) return;

  const names = [...amount.names].sort((a, b) => a.top - b.top);
  const isSound = Number.isSafeInteger(unit) && addsUp(quantity, unit, total);
  const first = isSound ? names[0] : amount.names[0];
  if (!first) return;
  if (!isSound) {
    if (total > 0 && quantity > 0) rewritten.set(first, { ...first, reviewIssue: 'inconsistent-item' });
    return;
  }
  if (!isPossibleQuantity(quantity)) return;
  const isInferred = writtenUnit === null || writtenQuantity === null;
  rewritten.set(first, {
    ...first,
    text: itemRowText(names.map((name) => name.text).join(' '), quantity, unit, total),
    right: amount.line.right,
    ...(isInferred && { confidence: 0.55 }),
  });
  const cells = [amount, ...units, ...quantities].map(({ line }) => line);
  for (const line of [...names.slice(1), ...cells]) merged.add(line);
}

/** The amount in a cell, also when the table's rules were read as bars beside it. */
function moneyIn(text: string): number | null {
  const written = text.replace(/^[|│\s]+|[|│\s]+$/g, '');
  return isMoneyCell(written) ? parseReceiptItemMoney(written) : null;
}
