import type { ImageSize } from '../images';
import type { QuarterTurn, ReadBox, ReadLine } from '../textReader';

/** The quarter turn, clockwise, that leads from one to the other. */
export const turnBetween = (from: QuarterTurn, to: QuarterTurn) => ((to - from + 360) % 360) as QuarterTurn;

/** Where a box lies once its picture, of that size, is turned clockwise. */
export function turnBox(
  { left, top, right, bottom }: ReadBox,
  { width, height }: ImageSize,
  by: QuarterTurn,
): ReadBox {
  if (by === 90) return { left: height - bottom, top: left, right: height - top, bottom: right };
  if (by === 180)
    return { left: width - right, top: height - bottom, right: width - left, bottom: height - top };
  if (by === 270) return { left: top, top: width - right, right: bottom, bottom: width - left };
  return { left, top, right, bottom };
}

export const turnLines = (lines: ReadLine[], size: ImageSize, by: QuarterTurn): ReadLine[] =>
  lines.map((line) => ({
    ...line,
    ...turnBox(line, size, by),
    angle: line.angle + by,
    elements: line.elements.map((word) => ({ ...word, ...turnBox(word, size, by) })),
  }));

export const turnSize = ({ width, height }: ImageSize, by: QuarterTurn): ImageSize =>
  by % 180 === 0 ? { width, height } : { width: height, height: width };
