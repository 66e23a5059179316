import type { ReceiptOcrLine } from '@/src/receipts/parser/receiptTypes';

const CHARACTER_WIDTH = 12;
const LINE_HEIGHT = 24;
const ROW_HEIGHT = 36;

interface PhotoOptions {
  /** The clockwise rotation of the receipt in degrees. */
  tilt?: number;
  confidence?: number;
  /** If true, each row of the receipt is one line. If false, each cell is a line. */
  joinsCells?: boolean;
}

/**
 * Simulates text recognition: converts the text of a receipt to lines with positions. Two or more spaces separate the
 * cells of a row.
 */
export function ocrLinesFromText(
  text: string,
  { tilt = 0, confidence = 0.92, joinsCells = false }: PhotoOptions = {},
): ReceiptOcrLine[] {
  const lines = text.split('\n').flatMap((row, index) =>
    [...row.matchAll(joinsCells ? /\S.*/g : /\S+(?: \S+)*/g)].map((cell) => {
      const getTextBox = (text: string, at: number) =>
        getBox(
          (cell.index + at) * CHARACTER_WIDTH,
          200 + index * ROW_HEIGHT,
          text.length * CHARACTER_WIDTH,
          tilt,
        );
      return {
        text: cell[0].replace(/\s+/g, ' '),
        ...getTextBox(cell[0].trimEnd(), 0),
        angle: tilt,
        confidence,
        elements: [...cell[0].matchAll(/\S+/g)].map((word) => ({
          text: word[0],
          ...getTextBox(word[0], word.index),
          confidence,
        })),
      };
    }),
  );
  return lines.sort((a, b) => a.top - b.top || a.left - b.left);
}

/** Returns the position and size of a text on the rotated receipt. */
function getBox(x: number, y: number, width: number, tilt: number) {
  const [sin, cos] = [Math.sin((tilt * Math.PI) / 180), Math.cos((tilt * Math.PI) / 180)];
  const corners = [x, x + width].flatMap((cx) =>
    [y, y + LINE_HEIGHT].map((cy) => ({ x: 300 + cx * cos - cy * sin, y: 300 + cx * sin + cy * cos })),
  );
  const [xs, ys] = [corners.map((corner) => corner.x), corners.map((corner) => corner.y)];
  return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
}
