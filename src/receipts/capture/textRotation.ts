import { getLetters } from '../parser/letters';
import type { ReceiptOcrLine } from '../parser/receiptTypes';

export type Rotation = 0 | 90 | 180 | 270;

/** Returns the clockwise rotation that makes the text upright. Null if the rotation is uncertain. */
export function inferReceiptRotation(lines: ReceiptOcrLine[]): Rotation | null {
  const votesByRotation = new Map<Rotation, { weight: number; lineCount: number }>();
  let totalWeight = 0;
  for (const { text, angle, confidence = 0.75 } of lines) {
    const letterCount = getLetters(text).length;
    if (angle === undefined || !Number.isFinite(angle) || letterCount < 4 || !(confidence >= 0.45)) continue;
    const positiveAngle = ((angle % 360) + 360) % 360;
    const nearestRightAngle = (Math.round(positiveAngle / 90) * 90) % 360;
    const angleDeviation = Math.abs(((positiveAngle - nearestRightAngle + 540) % 360) - 180);
    if (angleDeviation > 20) continue;
    const rotation = ((360 - nearestRightAngle) % 360) as Rotation;
    const vote = votesByRotation.get(rotation) ?? { weight: 0, lineCount: 0 };
    const weight = Math.min(letterCount, 40) * confidence;
    votesByRotation.set(rotation, { weight: vote.weight + weight, lineCount: vote.lineCount + 1 });
    totalWeight += weight;
  }
  const [bestVote] = [...votesByRotation].sort(([, a], [, b]) => b.weight - a.weight);
  if (!bestVote) return null;
  const [rotation, { weight, lineCount }] = bestVote;
  return lineCount >= 2 && weight >= 8 && weight >= 0.8 * totalWeight ? rotation : null;
}

/** Converts the positions of the lines to the rotated image, and sorts the lines from top to bottom. */
export function orientReceiptLines(
  lines: ReceiptOcrLine[],
  width: number,
  height: number,
  rotation: number,
): ReceiptOcrLine[] {
  return lines
    .map((line) => ({ ...line, ...rotateBox(line, width, height, rotation) }))
    .sort((a, b) => (a.top ?? 0) - (b.top ?? 0) || (a.left ?? 0) - (b.left ?? 0));
}

function rotateBox(
  { left, top, right, bottom }: ReceiptOcrLine,
  width: number,
  height: number,
  rotation: number,
) {
  if (![left, top, right, bottom].every(Number.isFinite)) return {};
  const [l, t, r, b] = [left!, top!, right!, bottom!];
  if (rotation === 90) return { left: height - b, right: height - t, top: l, bottom: r };
  if (rotation === 180) return { left: width - r, right: width - l, top: height - b, bottom: height - t };
  if (rotation === 270) return { left: t, right: b, top: width - r, bottom: width - l };
  return {};
}
