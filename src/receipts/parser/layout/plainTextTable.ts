import { getLowestConfidence } from '../confidence';
import { formatItemRow } from '../itemRow';
import { isReceiptLabel } from '../labels';
import { parseReceiptItemMoney } from '../money';
import { isValidQuantity, parseQuantity } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { replaceLines } from './replaceLines';
import { normalizeCellText, orderedColumn, type TableColumn } from './tableColumns';

const MAX_ROWS = 100;

/** Reads tables from text in which each cell is on its own line. */
export function orderedTableRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const removedLines = new Set<ReceiptOcrLine>();
  const lineReplacements = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (let lineIndex = 0; lineIndex < lines.length; ) {
    const columnTitles = takeMatchingLines(lines, lineIndex, (line) => orderedColumn(line.text) !== null);
    lineIndex += Math.max(1, columnTitles.length);
    const columns = columnTitles.map((line) => orderedColumn(line.text)!);
    if (!isCompleteHeader(columns)) continue;
    const tableCells = takeMatchingLines(lines, lineIndex, isTableCell);
    const rowCount = tableCells.length / columnTitles.length;
    if (rowCount < 1 || rowCount > MAX_ROWS || !Number.isInteger(rowCount)) continue;
    if ([...columnTitles, ...tableCells].some(hasPosition)) continue;

    const arrangeCellsInRows = (bodyIndexOf: (row: number, column: number) => number) =>
      Array.from({ length: rowCount }, (_, row) =>
        columns.map((_, column) => tableCells[bodyIndexOf(row, column)]!),
      );
    const rowsIfListedByRow = parseRows(
      arrangeCellsInRows((row, column) => row * columnTitles.length + column),
      columns,
    );
    const rowsIfListedByColumn = parseRows(
      arrangeCellsInRows((row, column) => column * rowCount + row),
      columns,
    );
    if (
      rowsIfListedByRow &&
      rowsIfListedByColumn &&
      rowsIfListedByRow.some((row, index) => row.text !== rowsIfListedByColumn[index]!.text)
    )
      continue;
    for (const { cells, text } of rowsIfListedByRow ?? rowsIfListedByColumn ?? []) {
      const name = cells[columns.indexOf('name')]!;
      lineReplacements.set(name, {
        ...name,
        text,
        confidence: getLowestConfidence([...columnTitles, ...cells]),
      });
      for (const cell of cells) if (cell !== name) removedLines.add(cell);
    }
  }
  return replaceLines(lines, removedLines, lineReplacements);
}

function takeMatchingLines(
  lines: ReceiptOcrLine[],
  startIndex: number,
  matches: (line: ReceiptOcrLine) => boolean,
) {
  let endIndex = startIndex;
  while (endIndex < lines.length && matches(lines[endIndex]!)) endIndex += 1;
  return lines.slice(startIndex, endIndex);
}

function isCompleteHeader(columns: TableColumn[]): boolean {
  const requiredColumns: TableColumn[] = ['name', 'quantity', 'unit', 'total'];
  return (
    new Set(columns).size === columns.length && requiredColumns.every((column) => columns.includes(column))
  );
}

function isTableCell({ text }: ReceiptOcrLine): boolean {
  return orderedColumn(text) === null && !isReceiptLabel(text);
}

function hasPosition({ left, right, top, bottom }: ReceiptOcrLine): boolean {
  return [left, right, top, bottom].some((edge) => edge !== undefined);
}

interface ParsedRow {
  cells: ReceiptOcrLine[];
  text: string;
}

/** Returns the parsed rows, or null if any cell doesn't fit its column. */
function parseRows(rows: ReceiptOcrLine[][], columns: TableColumn[]): ParsedRow[] | null {
  const parsedRows = rows.map((cells) => parseRow(cells, columns)).filter((row) => row !== null);
  return parsedRows.length === rows.length ? parsedRows : null;
}

function parseRow(cells: ReceiptOcrLine[], columns: TableColumn[]): ParsedRow | null {
  if (!cells.every((cell, index) => fitsColumn(cell.text, columns[index]!))) return null;
  const getTextInColumn = (column: TableColumn) => cells[columns.indexOf(column)]!.text;
  const quantity = parseQuantity(getTextInColumn('quantity'))!;
  const [unitPrice, total] = [
    parseReceiptItemMoney(getTextInColumn('unit'))!,
    parseReceiptItemMoney(getTextInColumn('total'))!,
  ];
  return { cells, text: formatItemRow(getTextInColumn('name'), quantity, unitPrice, total) };
}

function fitsColumn(text: string, column: TableColumn): boolean {
  const normalizedText = normalizeCellText(text);
  switch (column) {
    case 'name':
      return text.length >= 3 && text.length <= 200 && (text.match(/\p{L}/gu) ?? []).length >= 2;
    case 'quantity':
      return isValidQuantity(parseQuantity(text) ?? 0);
    case 'unit':
    case 'total':
      return parseReceiptItemMoney(text) !== null;
    case 'measure':
      return /^\p{L}[\p{L}\d .²³/^-]{0,29}$/u.test(normalizedText);
    case 'warranty':
      return /^(?:-|\d+(?:\s*(?:thang|months?))?)$/.test(normalizedText);
    case 'ordinal':
      return /^\d+$/.test(normalizedText);
    case 'discount':
    case 'tax':
      return (
        normalizedText === '-' ||
        /^\d+(?:[.,]\d+)?\s*%$/.test(normalizedText) ||
        parseReceiptItemMoney(normalizedText) !== null
      );
  }
}
