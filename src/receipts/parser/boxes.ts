import type { ReceiptOcrLine } from './receiptTypes';

export interface Rows {
  top: number;
  bottom: number;
}
export interface Columns {
  left: number;
  right: number;
}
export type Box = Rows & Columns;

/** A line whose place on the paper is known. Layout rules look at these only. */
export type PositionedLine = ReceiptOcrLine & Box;

export function isNumber(value: number | undefined): value is number {
  return Number.isFinite(value);
}

export function isPositioned(line: ReceiptOcrLine): line is PositionedLine {
  return hasRows(line) && isNumber(line.left) && isNumber(line.right) && line.right > line.left;
}

export function hasRows<Line extends Partial<Rows>>(line: Line): line is Line & Rows {
  return isNumber(line.top) && isNumber(line.bottom) && line.bottom > line.top;
}

export function heightOf(box: Rows): number {
  return box.bottom - box.top;
}

export function middleOf(box: Rows): number {
  return (box.top + box.bottom) / 2;
}

export function centreOf(box: Columns): number {
  return (box.left + box.right) / 2;
}

/** Above 0 when the two share some height. */
export function rowOverlap(a: Rows, b: Rows): number {
  return Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
}

/** Above 0 when the two share some width. */
export function columnOverlap(a: Columns, b: Columns): number {
  return Math.min(a.right, b.right) - Math.max(a.left, b.left);
}

export function smallerHeight(a: Rows, b: Rows): number {
  return Math.min(heightOf(a), heightOf(b));
}

/** The upper one of the two middle values; 0 for no values. */
export function median(values: number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;
}
