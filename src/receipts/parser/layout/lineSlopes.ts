import { centreOf, heightOf, isNumber, isPositioned, median, middleOf, type PositionedLine } from '../boxes';
import type { ReceiptOcrLine } from '../receiptTypes';

/** Steeper lines are no tilted photo but a misreading. */
const STEEPEST = Math.tan((15 * Math.PI) / 180);

const limited = (slope: number) => Math.min(STEEPEST, Math.max(-STEEPEST, slope));

/** With so many lines to compare, one that differs from its neighbours is a misreading. */
const MANY_LINES = 5;

/**
 * How much each line falls for every pixel to the right. Long lines show it by their words; short ones, such as
 * the amounts, take it from the lines beside them, because crumpled paper is not tilted alike everywhere.
 */
export function receiptLineSlopes(lines: ReceiptOcrLine[]): Map<ReceiptOcrLine, number> {
  const positioned = lines.filter(isPositioned);
  const own = new Map<PositionedLine, number>();
  for (const line of positioned) {
    const slope = lineSlope(line);
    if (slope !== null) own.set(line, slope);
  }
  const measured = [...own].map(([line, slope]) => ({ y: middleOf(line), slope }));
  const fallback = limited(
    median(
      positioned
        .map((line) => line.angle)
        .filter((angle) => isNumber(angle) && Math.abs(angle) <= 15)
        .map((angle) => Math.tan((angle! * Math.PI) / 180)),
    ),
  );
  const slopeOf = (line: PositionedLine): number => {
    if (measured.length === 0) return fallback;
    // The tail of a "q" or the accent of an "Ế" at one end of a short line looks like a tilt.
    if (measured.length >= MANY_LINES) return slopeNear(middleOf(line), measured, MANY_LINES);
    return own.get(line) ?? slopeNear(middleOf(line), measured, 3);
  };
  return new Map(positioned.map((line) => [line, slopeOf(line)]));
}

/** The slope of the words' centres; none for a line too short to tell. */
export function lineSlope(line: ReceiptOcrLine): number | null {
  const words = (line.elements ?? []).filter(isPositioned);
  if (words.length < 2) return null;
  const centres = words.map((word) => ({ x: centreOf(word), y: middleOf(word) }));
  const xs = centres.map(({ x }) => x);
  if (Math.max(...xs) - Math.min(...xs) < 3 * median(words.map(heightOf))) return null;

  const meanX = xs.reduce((sum, x) => sum + x, 0) / xs.length;
  const meanY = centres.reduce((sum, { y }) => sum + y, 0) / centres.length;
  const spread = centres.reduce((sum, { x }) => sum + (x - meanX) ** 2, 0);
  const rise = centres.reduce((sum, { x, y }) => sum + (x - meanX) * (y - meanY), 0);
  return spread === 0 ? null : limited(rise / spread);
}

/** The middle slope of the measured lines nearest to a height. */
function slopeNear(y: number, measured: { y: number; slope: number }[], count: number): number {
  const nearest: { distance: number; slope: number }[] = [];
  for (const line of measured) {
    const distance = Math.abs(line.y - y);
    if (nearest.length === count && distance >= nearest[count - 1]!.distance) continue;
    const closer = nearest.filter((other) => other.distance <= distance).length;
    nearest.splice(closer, 0, { distance, slope: line.slope });
    nearest.length = Math.min(nearest.length, count);
  }
  return median(nearest.map(({ slope }) => slope));
}
