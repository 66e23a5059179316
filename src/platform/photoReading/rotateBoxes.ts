/*
 * Moves text boxes and picture sizes to where they lie after a clockwise quarter turn. rotateLines
 * passes each line and its words through rotateBox, which needs the size of the picture before the
 * turn, while rotateSize gives the size after it.
 */
import type { ImageSize } from '../images';
import type { BoundingBox, QuarterTurn, RecognizedLine } from '../textReader';

/** Returns the angle between two directions, clockwise and in degrees. */
export const getRotationBetween = (from: QuarterTurn, to: QuarterTurn) =>
  ((to - from + 360) % 360) as QuarterTurn;

/** Returns the new position of a box after its picture was rotated clockwise. */
export function rotateBox(
  { left, top, right, bottom }: BoundingBox,
  { width, height }: ImageSize,
  rotation: QuarterTurn,
): BoundingBox {
  // In a picture 100 pixels high, a box with top 10 and bottom 30 gets left 70 and right 90,
  // because its bottom edge becomes the left side.
  if (rotation === 90) return { left: height - bottom, top: left, right: height - top, bottom: right };
  if (rotation === 180)
    return { left: width - right, top: height - bottom, right: width - left, bottom: height - top };
  if (rotation === 270) return { left: top, top: width - right, right: bottom, bottom: width - left };
  return { left, top, right, bottom };
}

export const rotateLines = (
  lines: RecognizedLine[],
  size: ImageSize,
  rotation: QuarterTurn,
): RecognizedLine[] =>
  lines.map((line) => ({
    ...line,
    ...rotateBox(line, size, rotation),
    angle: line.angle + rotation,
    elements: line.elements.map((word) => ({ ...word, ...rotateBox(word, size, rotation) })),
  }));

export const rotateSize = ({ width, height }: ImageSize, rotation: QuarterTurn): ImageSize =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };
