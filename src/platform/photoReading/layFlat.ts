import type { ImageSize } from '../images';
import type { QuarterTurn, ReadBox } from '../textReader';
import { emptyZeros } from './emptyZeros';
import { eraseRules } from './eraseRules';
import { evenLight } from './evenLight';
import { type Corners, findPaper, type Point } from './findPaper';
import { cornersOf, flatten, paperSize, turned } from './flatten';
import { type Grey, greyOf } from './grey';
import { textDirection } from './textDirection';

/** The recogniser reads letters of this height best, accents included. */
export const TEXT_HEIGHT = 32;
const MAX_PIXELS = 4_000_000;

export interface PhotoLayout extends ImageSize {
  /** Of the printed paper in the photo, clockwise from where its text begins. */
  corners: Corners;
  /** By how much the photo must be turned for the text to stand upright. */
  upright: QuarterTurn;
}

/** Finds the paper in a photo, and how its text runs. Whether it stands on its head only reading tells. */
export function findLayout(photo: ImageBitmap): PhotoLayout {
  const { width, height } = photo;
  const whole: Corners = [
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: width, y: height },
    { x: 0, y: height },
  ];
  const glance = 320 / Math.max(width, height);
  const found = findPaper(draw(photo, whole, glance));
  let corners = found
    ? withoutRim(found.map(({ x, y }) => ({ x: x / glance, y: y / glance })) as Corners)
    : whole;

  const scale = Math.min(1, 640 / Math.max(...Object.values(paperSize(corners))));
  const { sideways, slope, lineHeight } = textDirection(cutOut(photo, corners, scale), found ? 4 : 12);
  if (slope !== 0) corners = turned(corners, slope);
  if (sideways) corners = [corners[3], corners[0], corners[1], corners[2]];

  const size = paperSize(corners);
  const enlarge = Math.min(
    lineHeight > 0 ? (TEXT_HEIGHT * scale) / lineHeight : 1,
    Math.sqrt(MAX_PIXELS / (size.width * size.height)),
    2,
  );
  return {
    corners,
    upright: sideways ? 90 : 0,
    width: Math.round(size.width * enlarge),
    height: Math.round(size.height * enlarge),
  };
}

export const upsideDown = ({ corners: [a, b, c, d], upright, ...size }: PhotoLayout): PhotoLayout => ({
  ...size,
  corners: [c, d, a, b],
  upright: ((upright + 180) % 360) as QuarterTurn,
});

/** A part of the page, enlarged. */
export function closeUp(
  { corners, upright, width, height }: PhotoLayout,
  part: ReadBox,
  scale: number,
): PhotoLayout {
  return {
    corners: cornersOf(part, corners, width, height),
    upright,
    width: Math.round((part.right - part.left) * scale),
    height: Math.round((part.bottom - part.top) * scale),
  };
}

/** The page as if scanned: cut out, seen from straight above and evenly lit, with nothing but print on it. */
export function layFlat(photo: ImageBitmap, { corners, width }: PhotoLayout): Grey {
  const page = evenLight(cutOut(photo, corners, width / paperSize(corners).width));
  return emptyZeros(eraseRules(page, TEXT_HEIGHT), TEXT_HEIGHT);
}

function cutOut(photo: ImageBitmap, corners: Corners, scale: number): Grey {
  const size = paperSize(corners);
  // Shrinking is the browser's work, which takes all pixels into account.
  const drawn = Math.min(scale, 1);
  const { x, y } = boundsOf(photo, corners);
  const placed = corners.map((corner) => ({
    x: (corner.x - x) * drawn,
    y: (corner.y - y) * drawn,
  })) as Corners;
  const picture = draw(photo, corners, drawn);
  return flatten(picture, placed, Math.round(size.width * scale), Math.round(size.height * scale));
}

function draw(photo: ImageBitmap, corners: Corners, scale: number): Grey {
  const { x, y, width, height } = boundsOf(photo, corners);
  const canvas = new OffscreenCanvas(Math.ceil(width * scale), Math.ceil(height * scale));
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The browser has no room to draw this photo.');
  context.imageSmoothingQuality = 'high';
  context.drawImage(photo, x, y, width, height, 0, 0, width * scale, height * scale);
  return greyOf(context.getImageData(0, 0, canvas.width, canvas.height));
}

function boundsOf(photo: ImageBitmap, corners: Corners) {
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
  const x = Math.max(0, Math.floor(Math.min(...xs)));
  const y = Math.max(0, Math.floor(Math.min(...ys)));
  return {
    x,
    y,
    width: Math.min(photo.width, Math.ceil(Math.max(...xs))) - x,
    height: Math.min(photo.height, Math.ceil(Math.max(...ys))) - y,
  };
}

/** The paper's edge and its shadow carry no print. */
function withoutRim(corners: Corners): Corners {
  const middle = (of: (corner: Point) => number) => corners.reduce((sum, corner) => sum + of(corner) / 4, 0);
  const [x, y] = [middle((corner) => corner.x), middle((corner) => corner.y)];
  const rim = 0.015;
  return corners.map((corner) => ({
    x: corner.x + (x - corner.x) * rim,
    y: corner.y + (y - corner.y) * rim,
  })) as Corners;
}
