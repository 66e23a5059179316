import type { ReceiptOcrLine } from '@/src/receipts/parser/receiptTypes';

const CHARACTER = 12;
const HEIGHT = 24;
const ROW = 36;

interface Photo {
  /** How far the paper is turned, in degrees; positive: lines fall to the right. */
  tilt?: number;
  confidence?: number;
  /** Some recognisers return each row of the paper as one line, others break it at wide gaps. */
  wholeRows?: boolean;
}

/**
 * What a recogniser reads from a receipt that is drawn as text: every character stands where it stands here, and
 * two or more blanks part the cells of a row.
 */
export function receiptPaper(
  drawing: string,
  { tilt = 0, confidence = 0.92, wholeRows = false }: Photo = {},
): ReceiptOcrLine[] {
  const lines = drawing.split('\n').flatMap((row, index) =>
    [...row.matchAll(wholeRows ? /\S.*/g : /\S+(?: \S+)*/g)].map((cell) => {
      const boxOf = (text: string, at: number) =>
        photographed((cell.index + at) * CHARACTER, 200 + index * ROW, text.length * CHARACTER, tilt);
      return {
        text: cell[0].replace(/\s+/g, ' '),
        ...boxOf(cell[0].trimEnd(), 0),
        angle: tilt,
        confidence,
        elements: [...cell[0].matchAll(/\S+/g)].map((word) => ({
          text: word[0],
          ...boxOf(word[0], word.index),
          confidence,
        })),
      };
    }),
  );
  return lines.sort((a, b) => a.top - b.top || a.left - b.left);
}

/** The upright box around a text on the turned paper. */
function photographed(x: number, y: number, width: number, tilt: number) {
  const [sin, cos] = [Math.sin((tilt * Math.PI) / 180), Math.cos((tilt * Math.PI) / 180)];
  const corners = [x, x + width].flatMap((cx) =>
    [y, y + HEIGHT].map((cy) => ({ x: 300 + cx * cos - cy * sin, y: 300 + cx * sin + cy * cos })),
  );
  const [xs, ys] = [corners.map((corner) => corner.x), corners.map((corner) => corner.y)];
  return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
}
