import { lettersOf } from '../parser/letters';
import type { ReceiptOcrLine } from '../parser/receiptTypes';

export type Rotation = 0 | 90 | 180 | 270;

/** By how much the image must be turned, clockwise, for its text to stand upright; null when the lines disagree. */
export function inferReceiptRotation(lines: ReceiptOcrLine[]): Rotation | null {
  const votes = new Map<Rotation, { weight: number; lines: number }>();
  let all = 0;
  for (const { text, angle, confidence = 0.75 } of lines) {
    const letters = lettersOf(text).length;
    if (angle === undefined || !Number.isFinite(angle) || letters < 4 || !(confidence >= 0.45)) continue;
    const full = ((angle % 360) + 360) % 360;
    const quarter = (Math.round(full / 90) * 90) % 360;
    const askew = Math.abs(((full - quarter + 540) % 360) - 180);
    if (askew > 20) continue;
    const rotation = ((360 - quarter) % 360) as Rotation;
    const vote = votes.get(rotation) ?? { weight: 0, lines: 0 };
    const weight = Math.min(letters, 40) * confidence;
    votes.set(rotation, { weight: vote.weight + weight, lines: vote.lines + 1 });
    all += weight;
  }
  const [winner] = [...votes].sort(([, a], [, b]) => b.weight - a.weight);
  if (!winner) return null;
  const [rotation, { weight, lines: voters }] = winner;
  return voters >= 2 && weight >= 8 && weight >= 0.8 * all ? rotation : null;
}

/** Turns the boxes within an image of that size, and puts the lines into reading order. */
export function orientReceiptLines(
  lines: ReceiptOcrLine[],
  width: number,
  height: number,
  rotation: number,
): ReceiptOcrLine[] {
  return lines
    .map((line) => ({ ...line, ...turnedBox(line, width, height, rotation) }))
    .sort((a, b) => (a.top ?? 0) - (b.top ?? 0) || (a.left ?? 0) - (b.left ?? 0));
}

function turnedBox({ left, top, right, bottom }: ReceiptOcrLine, width: number, height: number, by: number) {
  if (![left, top, right, bottom].every(Number.isFinite)) return {};
  const [l, t, r, b] = [left!, top!, right!, bottom!];
  if (by === 90) return { left: height - b, right: height - t, top: l, bottom: r };
  if (by === 180) return { left: width - r, right: width - l, top: height - b, bottom: height - t };
  if (by === 270) return { left: t, right: b, top: width - r, bottom: width - l };
  return {};
}
