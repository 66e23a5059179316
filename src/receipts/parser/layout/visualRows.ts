import {
  getCenterX,
  getCenterY,
  getHeight,
  getHorizontalOverlap,
  getMedian,
  isPositioned,
  type PositionedLine,
} from '../boxes';
import type { ReceiptOcrLine } from '../receiptTypes';
import { receiptLineSlopes } from './lineSlopes';

/** The cells that are on one row of the receipt, even if the photo is tilted. */
export interface VisualRow<Cell> {
  /** The vertical position of the row on a straight photo, in pixels. */
  y: number;
  /** The cells of the row, from left to right. */
  cells: (Cell & { y: number })[];
}

export function groupIntoRows<Cell extends { line: PositionedLine }>(
  cells: Cell[],
  slopes: ReadonlyMap<ReceiptOcrLine, number>,
): VisualRow<Cell>[] {
  const medianX = getMedian(cells.map(({ line }) => getCenterX(line)));
  const medianHeight = getMedian(cells.map(({ line }) => getHeight(line))) || 1;
  const straightenedCells = cells
    .map((cell) => ({
      ...cell,
      y: getCenterY(cell.line) - (getCenterX(cell.line) - medianX) * (slopes.get(cell.line) ?? 0),
    }))
    .sort((a, b) => a.y - b.y);

  const rows: VisualRow<Cell>[] = [];
  for (const cell of straightenedCells) {
    const maxDistance = 0.5 * Math.min(getHeight(cell.line), medianHeight);
    const [row, ...others] = rows.filter(({ y }) => Math.abs(y - cell.y) <= maxDistance);
    if (
      row &&
      others.length === 0 &&
      row.cells.every(({ line }) => getHorizontalOverlap(line, cell.line) <= 0)
    ) {
      row.cells.push(cell);
      row.y = row.cells.reduce((sum, { y }) => sum + y, 0) / row.cells.length;
    } else {
      rows.push({ y: cell.y, cells: [cell] });
    }
  }
  for (const row of rows) row.cells.sort((a, b) => a.line.left - b.line.left);
  return rows.sort((a, b) => a.y - b.y);
}

/** Groups the texts that are printed on the same row of the receipt. */
export function receiptVisualRows(lines: ReceiptOcrLine[]): { y: number; cells: ReceiptOcrLine[] }[] {
  const cells = lines.filter(isPositioned).map((line) => ({ line }));
  return groupIntoRows(cells, receiptLineSlopes(lines)).map((row) => ({
    y: row.y,
    cells: row.cells.map(({ line }) => line),
  }));
}
