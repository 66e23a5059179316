import {
  centreOf,
  columnOverlap,
  heightOf,
  isPositioned,
  median,
  middleOf,
  type PositionedLine,
} from '../boxes';
import type { ReceiptOcrLine } from '../receiptTypes';
import { receiptLineSlopes } from './lineSlopes';

/** Cells that stand on one row of the paper, once the tilt of the photo is taken out. */
export interface VisualRow<Cell> {
  /** Mean height of the cells on the straightened paper. */
  y: number;
  /** From left to right. */
  cells: (Cell & { y: number })[];
}

export function visualRows<Cell extends { line: PositionedLine }>(
  cells: Cell[],
  slopes: ReadonlyMap<ReceiptOcrLine, number>,
): VisualRow<Cell>[] {
  const centre = median(cells.map(({ line }) => centreOf(line)));
  const height = median(cells.map(({ line }) => heightOf(line))) || 1;
  const straightened = cells
    .map((cell) => ({
      ...cell,
      y: middleOf(cell.line) - (centreOf(cell.line) - centre) * (slopes.get(cell.line) ?? 0),
    }))
    .sort((a, b) => a.y - b.y);

  const rows: VisualRow<Cell>[] = [];
  for (const cell of straightened) {
    const reach = 0.5 * Math.min(heightOf(cell.line), height);
    const [row, ...others] = rows.filter(({ y }) => Math.abs(y - cell.y) <= reach);
    if (row && others.length === 0 && row.cells.every(({ line }) => columnOverlap(line, cell.line) <= 0)) {
      row.cells.push(cell);
      row.y = row.cells.reduce((sum, { y }) => sum + y, 0) / row.cells.length;
    } else {
      rows.push({ y: cell.y, cells: [cell] });
    }
  }
  for (const row of rows) row.cells.sort((a, b) => a.line.left - b.line.left);
  return rows.sort((a, b) => a.y - b.y);
}

/** All lines of a receipt by the row they stand on. */
export function receiptVisualRows(lines: ReceiptOcrLine[]): { y: number; cells: ReceiptOcrLine[] }[] {
  const cells = lines.filter(isPositioned).map((line) => ({ line }));
  return visualRows(cells, receiptLineSlopes(lines)).map((row) => ({
    y: row.y,
    cells: row.cells.map(({ line }) => line),
  }));
}
