import { lowestConfidence } from '../confidence';
import { itemRowText } from '../itemRow';
import { isReceiptLabel } from '../labels';
import { parseReceiptItemMoney } from '../money';
import { isPossibleQuantity, readQuantity } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { rewriteLines } from './replaceLines';
import { cellForm, orderedColumn, type TableColumn } from './tableColumns';

const MOST_ROWS = 100;

/**
 * Reads tables written as text, one cell a line and no boxes: first the titles, then the cells, either row by row
 * ("across") or column by column ("down").
 */
export function orderedTableRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const merged = new Set<ReceiptOcrLine>();
  const rewritten = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (let at = 0; at < lines.length; ) {
    const titles = takeWhile(lines, at, (line) => orderedColumn(line.text) !== null);
    at += Math.max(1, titles.length);
    const columns = titles.map((line) => orderedColumn(line.text)!);
    if (!isCompleteHeader(columns)) continue;
    const body = takeWhile(lines, at, isTableCell);
    const rowCount = body.length / titles.length;
    if (rowCount < 1 || rowCount > MOST_ROWS || !Number.isInteger(rowCount)) continue;
    if ([...titles, ...body].some(hasPlace)) continue;

    const cellsAt = (cell: (row: number, column: number) => number) =>
      Array.from({ length: rowCount }, (_, row) => columns.map((_, column) => body[cell(row, column)]!));
    const across = readRows(
      cellsAt((row, column) => row * titles.length + column),
      columns,
    );
    const down = readRows(
      cellsAt((row, column) => column * rowCount + row),
      columns,
    );
    if (across && down && across.some((row, index) => row.text !== down[index]!.text)) continue;
    for (const { cells, text } of across ?? down ?? []) {
      const name = cells[columns.indexOf('name')]!;
      rewritten.set(name, { ...name, text, confidence: lowestConfidence([...titles, ...cells]) });
      for (const cell of cells) if (cell !== name) merged.add(cell);
    }
  }
  return rewriteLines(lines, merged, rewritten);
}

function takeWhile(lines: ReceiptOcrLine[], start: number, fits: (line: ReceiptOcrLine) => boolean) {
  let end = start;
  while (end < lines.length && fits(lines[end]!)) end += 1;
  return lines.slice(start, end);
}

function isCompleteHeader(columns: TableColumn[]): boolean {
  const core: TableColumn[] = ['name', 'quantity', 'unit', 'total'];
  return new Set(columns).size === columns.length && core.every((column) => columns.includes(column));
}

function isTableCell({ text }: ReceiptOcrLine): boolean {
  return orderedColumn(text) === null && !isReceiptLabel(text);
}

function hasPlace({ left, right, top, bottom }: ReceiptOcrLine): boolean {
  return [left, right, top, bottom].some((edge) => edge !== undefined);
}

interface Row {
  cells: ReceiptOcrLine[];
  text: string;
}

/** None unless every cell holds what its column promises. */
function readRows(rows: ReceiptOcrLine[][], columns: TableColumn[]): Row[] | null {
  const read = rows.map((cells) => readRow(cells, columns)).filter((row) => row !== null);
  return read.length === rows.length ? read : null;
}

function readRow(cells: ReceiptOcrLine[], columns: TableColumn[]): Row | null {
  if (!cells.every((cell, index) => fitsColumn(cell.text, columns[index]!))) return null;
  const textOf = (column: TableColumn) => cells[columns.indexOf(column)]!.text;
  const quantity = readQuantity(textOf('quantity'))!;
  const [unit, total] = [parseReceiptItemMoney(textOf('unit'))!, parseReceiptItemMoney(textOf('total'))!];
  return { cells, text: itemRowText(textOf('name'), quantity, unit, total) };
}

function fitsColumn(text: string, column: TableColumn): boolean {
  const form = cellForm(text);
  switch (column) {
    case 'name':
      return text.length >= 3 && text.length <= 200 && (text.match(/\p{L}/gu) ?? []).length >= 2;
    case 'quantity':
      return isPossibleQuantity(readQuantity(text) ?? 0);
    case 'unit':
    case 'total':
      return parseReceiptItemMoney(text) !== null;
    case 'measure':
      return /^\p{L}[\p{L}\d .²³/^-]{0,29}$/u.test(form);
    case 'warranty':
      return /^(?:-|\d+(?:\s*(?:thang|months?))?)$/.test(form);
    case 'ordinal':
      return /^\d+$/.test(form);
    case 'discount':
    case 'tax':
      return form === '-' || /^\d+(?:[.,]\d+)?\s*%$/.test(form) || parseReceiptItemMoney(form) !== null;
  }
}
