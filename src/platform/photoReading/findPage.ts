import type { ImageSize } from '../images';
import type { QuarterTurn, ReadBox } from '../textReader';
import { eraseRules } from './eraseRuledLines';
import type { Point } from './findEdges';
import { type Corners, findPaper } from './findPaper';
import { type Grey, greyOf, smaller } from './grayImage';
import { findMarks, letterHeight, type Marks } from './marks';
import { evenLight } from './normalizeLight';
import { cornersOf, flatten, paperSize, turned } from './perspective';
import { emptyZeros } from './removeZeroDots';
import { textDirection } from './textDirection';

/** The recogniser reads letters of this height best, accents included. */
export const TEXT_HEIGHT = 28;
const MAX_PIXELS = 4_000_000;
/** Of the photo, in rows. */
const STRIP = 64;

export interface PhotoLayout extends ImageSize {
  /** Of the printed paper in the photo, clockwise from where its text begins. */
  corners: Corners;
  /** By how much the photo must be turned for the text to stand upright. */
  upright: QuarterTurn;
  /** How high its letters stand in a picture of that size. */
  textHeight: number;
}

/** A page as if scanned: cut out, seen from straight above and evenly lit, with nothing but print on it. */
export interface FlatPage {
  layout: PhotoLayout;
  page: Grey;
}

/** Finds the paper in a photo, and how its text runs. Whether it stands on its head only reading tells. */
export function findPage(photo: ImageBitmap): FlatPage {
  const { width, height } = photo;
  const whole = edgesOf(photo);
  // One look for both questions: the paper shows in half of the size.
  const glance = Math.min(1, 960 / Math.max(width, height));
  const picture = draw(photo, whole, glance);
  const found = findPaper(smaller(picture, 2));
  let corners = found ? withoutRim(scaled(found, 2 / glance)) : whole;

  const { width: across, height: along } = paperSize(corners);
  const scale = Math.min(glance, 640 / Math.max(across, along));
  const page = flatten(
    picture,
    scaled(corners, glance),
    Math.round(across * scale),
    Math.round(along * scale),
  );
  const { sideways, slope, lineHeight } = textDirection(page, found ? 4 : 12);
  if (slope !== 0) corners = turned(corners, slope);

  const seen = sized(corners, lineHeight > 0 ? (TEXT_HEIGHT * scale) / lineHeight : 1);
  return fitToPrint(photo, sideways ? quarterTurned(seen) : seen);
}

/** The page as many times as large as in the photo, as far as that makes sense. */
function sized(corners: Corners, enlarge: number): PhotoLayout {
  const { width, height } = paperSize(corners);
  const by = Math.min(enlarge, Math.sqrt(MAX_PIXELS / (width * height)), 2);
  return {
    corners,
    upright: 0,
    width: Math.round(width * by),
    height: Math.round(height * by),
    textHeight: TEXT_HEIGHT,
  };
}

/** From afar a tile's joints pass for lines of print: how large the letters are shows on the flat page. */
function fitToPrint(photo: ImageBitmap, layout: PhotoLayout): FlatPage {
  const page = evenPage(photo, layout);
  const marks = findMarks(page);
  const textHeight = letterHeight(marks, page) || TEXT_HEIGHT;
  const { width } = paperSize(layout.corners);
  const better = sized(layout.corners, (layout.width / width) * (TEXT_HEIGHT / textHeight));
  const change = better.width / layout.width;
  if (change > 0.8 && change < 1.25) {
    return { layout: { ...layout, textHeight }, page: withoutMarks(page, marks, textHeight) };
  }
  const fitting = { ...better, upright: layout.upright, textHeight: textHeight * change };
  return { layout: fitting, page: layFlat(photo, fitting) };
}

const edgesOf = ({ width, height }: ImageSize): Corners => [
  { x: 0, y: 0 },
  { x: width, y: 0 },
  { x: width, y: height },
  { x: 0, y: height },
];

/** All of the photo, upright, for when the paper or its print was mistaken: nothing is cut off, erased or lit anew. */
export function wholePhoto(photo: ImageBitmap, page: PhotoLayout): { layout: PhotoLayout; picture: Grey } {
  const largest = Math.min(1, Math.sqrt(MAX_PIXELS / (photo.width * photo.height)));
  const enlarged = page.width / paperSize(page.corners).width;
  // Smaller than on the page: there is more to read here, and little time left.
  const scale = Math.min(largest, Math.max(largest / 2, (enlarged * TEXT_HEIGHT * 0.85) / page.textHeight));
  let layout: PhotoLayout = {
    corners: edgesOf(photo),
    upright: 0,
    width: Math.round(photo.width * scale),
    height: Math.round(photo.height * scale),
    textHeight: TEXT_HEIGHT,
  };
  while (layout.upright !== page.upright) layout = quarterTurned(layout);
  return { layout, picture: cutOut(photo, layout.corners, scale) };
}

/** The same paper, for when its columns were taken for lines. */
export const quarterTurnedPage = (photo: ImageBitmap, layout: PhotoLayout): FlatPage =>
  fitToPrint(photo, quarterTurned(layout));

/** The same page, with its top where its left side was. */
export const quarterTurned = ({
  corners: [a, b, c, d],
  upright,
  width,
  height,
  textHeight,
}: PhotoLayout): PhotoLayout => ({
  corners: [d, a, b, c],
  upright: ((upright + 90) % 360) as QuarterTurn,
  width: height,
  height: width,
  textHeight,
});

/** A part of the page, enlarged. */
export function closeUp(
  { corners, upright, width, height, textHeight }: PhotoLayout,
  part: ReadBox,
  scale: number,
): PhotoLayout {
  return {
    corners: cornersOf(part, corners, width, height),
    upright,
    width: Math.round((part.right - part.left) * scale),
    height: Math.round((part.bottom - part.top) * scale),
    textHeight: textHeight * scale,
  };
}

export function layFlat(photo: ImageBitmap, layout: PhotoLayout): Grey {
  const page = evenPage(photo, layout);
  return withoutMarks(page, findMarks(page), layout.textHeight);
}

const evenPage = (photo: ImageBitmap, { corners, width }: PhotoLayout) =>
  evenLight(cutOut(photo, corners, width / paperSize(corners).width));

const withoutMarks = (page: Grey, marks: Marks, textHeight: number) =>
  eraseRules(emptyZeros(page, marks, textHeight), textHeight);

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
  const size = { width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
  const data = new Uint8Array(size.width * size.height);
  // Strip by strip through a small canvas: one for all of it would take four times as much new memory, and twice the time.
  const canvas = new OffscreenCanvas(size.width, Math.min(STRIP, size.height));
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: true });
  if (!context) throw new Error('The browser has no room to draw this photo.');
  context.imageSmoothingQuality = 'high';
  for (let top = 0; top < size.height; top += STRIP) {
    const rows = Math.min(STRIP, size.height - top);
    context.drawImage(photo, x, y + top / scale, width, rows / scale, 0, 0, width * scale, rows);
    greyOf(context.getImageData(0, 0, size.width, rows), data.subarray(top * size.width));
  }
  return { ...size, data };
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

const scaled = (corners: Corners, by: number) =>
  corners.map(({ x, y }) => ({ x: x * by, y: y * by })) as Corners;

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
