import type { ReceiptOcrLine } from './receiptTypes';

export interface VerticalRange {
  top: number;
  bottom: number;
}
export interface HorizontalRange {
  left: number;
  right: number;
}
export type Box = VerticalRange & HorizontalRange;

/** A line with a known position in the image. */
export type PositionedLine = ReceiptOcrLine & Box;

export function isFiniteNumber(value: number | undefined): value is number {
  return Number.isFinite(value);
}

export function isPositioned(line: ReceiptOcrLine): line is PositionedLine {
  return (
    hasVerticalRange(line) &&
    isFiniteNumber(line.left) &&
    isFiniteNumber(line.right) &&
    line.right > line.left
  );
}

export function hasVerticalRange<Value extends Partial<VerticalRange>>(
  line: Value,
): line is Value & VerticalRange {
  return isFiniteNumber(line.top) && isFiniteNumber(line.bottom) && line.bottom > line.top;
}

export function getHeight(box: VerticalRange): number {
  return box.bottom - box.top;
}

export function getCenterY(box: VerticalRange): number {
  return (box.top + box.bottom) / 2;
}

export function getCenterX(box: HorizontalRange): number {
  return (box.left + box.right) / 2;
}

/** Returns by how many pixels two ranges overlap vertically. A negative result is the gap between them. */
export function getVerticalOverlap(a: VerticalRange, b: VerticalRange): number {
  return Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
}

/** Returns by how many pixels two ranges overlap horizontally. A negative result is the gap between them. */
export function getHorizontalOverlap(a: HorizontalRange, b: HorizontalRange): number {
  return Math.min(a.right, b.right) - Math.max(a.left, b.left);
}

export function getSmallerHeight(a: VerticalRange, b: VerticalRange): number {
  return Math.min(getHeight(a), getHeight(b));
}

/** Returns the median, or 0 if the list is empty. */
export function getMedian(values: number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;
}
