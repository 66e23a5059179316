import type { ImageSize } from '../images';
import type { BoundingBox, QuarterTurn } from '../textReader';
import { eraseRuledLines } from './eraseRuledLines';
import type { Point } from './findEdges';
import { type Corners, findPaper } from './findPaper';
import { convertToGray, type GrayImage, shrink } from './grayImage';
import { findMarks, getLetterHeight, type Marks } from './marks';
import { normalizeLight } from './normalizeLight';
import { correctPerspective, getPaperSize, getPartCorners, rotateCorners } from './perspective';
import { removeZeroDots } from './removeZeroDots';
import { findTextDirection } from './textDirection';

/** The height of letters in pixels at which text recognition works best. */
export const TEXT_HEIGHT = 28;
const MAX_PIXELS = 4_000_000;
/** The photo is processed in strips with this many rows of pixels. */
const ROWS_PER_STRIP = 64;

export interface PageLayout extends ImageSize {
  /** The four corners of the paper in the photo. */
  corners: Corners;
  /** The clockwise rotation that makes the text in the photo upright. */
  uprightRotation: QuarterTurn;
  /** The height of the letters on the page, in pixels. */
  textHeight: number;
}

/** A photo of a receipt that was corrected to look like a scanned page. */
export interface ScannedPage {
  layout: PageLayout;
  page: GrayImage;
}

/** Finds the paper in a photo and makes the lines of text horizontal. */
export function findPage(photo: ImageBitmap): ScannedPage {
  const { width, height } = photo;
  const photoCorners = getPhotoCorners(photo);
  // A smaller copy of the photo is used to find the paper, because that is faster.
  const previewScale = Math.min(1, 960 / Math.max(width, height));
  const photoPreview = drawInGrayscale(photo, photoCorners, previewScale);
  const paperCorners = findPaper(shrink(photoPreview, 2));
  let corners = paperCorners ? removeBorder(scaleCorners(paperCorners, 2 / previewScale)) : photoCorners;

  const { width: paperWidth, height: paperHeight } = getPaperSize(corners);
  const pageScale = Math.min(previewScale, 640 / Math.max(paperWidth, paperHeight));
  const page = correctPerspective(
    photoPreview,
    scaleCorners(corners, previewScale),
    Math.round(paperWidth * pageScale),
    Math.round(paperHeight * pageScale),
  );
  const { isSideways, slope, lineHeight } = findTextDirection(page, paperCorners ? 4 : 12);
  if (slope !== 0) corners = rotateCorners(corners, slope);

  const detectedLayout = scaleLayout(corners, lineHeight > 0 ? (TEXT_HEIGHT * pageScale) / lineHeight : 1);
  return fitTextHeight(photo, isSideways ? rotateLayout(detectedLayout) : detectedLayout);
}

/** Calculates the size of the page at the given scale. */
function scaleLayout(corners: Corners, scale: number): PageLayout {
  const { width, height } = getPaperSize(corners);
  const limitedScale = Math.min(scale, Math.sqrt(MAX_PIXELS / (width * height)), 2);
  return {
    corners,
    uprightRotation: 0,
    width: Math.round(width * limitedScale),
    height: Math.round(height * limitedScale),
    textHeight: TEXT_HEIGHT,
  };
}

/** Enlarges or shrinks the page if its letters are too small or too large to be read. */
function fitTextHeight(photo: ImageBitmap, layout: PageLayout): ScannedPage {
  const page = extractNormalizedPage(photo, layout);
  const marks = findMarks(page);
  const textHeight = getLetterHeight(marks, page) || TEXT_HEIGHT;
  const { width } = getPaperSize(layout.corners);
  const resizedLayout = scaleLayout(layout.corners, (layout.width / width) * (TEXT_HEIGHT / textHeight));
  const scaleChange = resizedLayout.width / layout.width;
  if (scaleChange > 0.8 && scaleChange < 1.25) {
    return { layout: { ...layout, textHeight }, page: removeLinesAndDots(page, marks, textHeight) };
  }
  const correctedLayout = {
    ...resizedLayout,
    uprightRotation: layout.uprightRotation,
    textHeight: textHeight * scaleChange,
  };
  return { layout: correctedLayout, page: extractPage(photo, correctedLayout) };
}

const getPhotoCorners = ({ width, height }: ImageSize): Corners => [
  { x: 0, y: 0 },
  { x: width, y: 0 },
  { x: width, y: height },
  { x: 0, y: height },
];

/** Returns the whole photo instead of only the paper. */
export function getWholePhoto(
  photo: ImageBitmap,
  pageLayout: PageLayout,
): { layout: PageLayout; picture: GrayImage } {
  const maxScale = Math.min(1, Math.sqrt(MAX_PIXELS / (photo.width * photo.height)));
  const pageScale = pageLayout.width / getPaperSize(pageLayout.corners).width;
  // The photo is made smaller, so that it can be read faster.
  const scale = Math.min(
    maxScale,
    Math.max(maxScale / 2, (pageScale * TEXT_HEIGHT * 0.85) / pageLayout.textHeight),
  );
  let layout: PageLayout = {
    corners: getPhotoCorners(photo),
    uprightRotation: 0,
    width: Math.round(photo.width * scale),
    height: Math.round(photo.height * scale),
    textHeight: TEXT_HEIGHT,
  };
  while (layout.uprightRotation !== pageLayout.uprightRotation) layout = rotateLayout(layout);
  return { layout, picture: cropAndStraighten(photo, layout.corners, scale) };
}

/** Returns the page rotated by 90 degrees. */
export const rotatePage = (photo: ImageBitmap, layout: PageLayout): ScannedPage =>
  fitTextHeight(photo, rotateLayout(layout));

/** Rotates the page layout clockwise by 90 degrees. */
export const rotateLayout = ({
  corners: [a, b, c, d],
  uprightRotation,
  width,
  height,
  textHeight,
}: PageLayout): PageLayout => ({
  corners: [d, a, b, c],
  uprightRotation: ((uprightRotation + 90) % 360) as QuarterTurn,
  width: height,
  height: width,
  textHeight,
});

/** Returns the layout for a part of the page that is shown larger. */
export function createEnlargedLayout(
  { corners, uprightRotation, width, height, textHeight }: PageLayout,
  part: BoundingBox,
  scale: number,
): PageLayout {
  return {
    corners: getPartCorners(part, corners, width, height),
    uprightRotation,
    width: Math.round((part.right - part.left) * scale),
    height: Math.round((part.bottom - part.top) * scale),
    textHeight: textHeight * scale,
  };
}

export function extractPage(photo: ImageBitmap, layout: PageLayout): GrayImage {
  const page = extractNormalizedPage(photo, layout);
  return removeLinesAndDots(page, findMarks(page), layout.textHeight);
}

const extractNormalizedPage = (photo: ImageBitmap, { corners, width }: PageLayout) =>
  normalizeLight(cropAndStraighten(photo, corners, width / getPaperSize(corners).width));

const removeLinesAndDots = (page: GrayImage, marks: Marks, textHeight: number) =>
  eraseRuledLines(removeZeroDots(page, marks, textHeight), textHeight);

function cropAndStraighten(photo: ImageBitmap, corners: Corners, scale: number): GrayImage {
  const paperSize = getPaperSize(corners);
  // The photo can only get smaller here, not larger.
  const drawScale = Math.min(scale, 1);
  const { x, y } = getBounds(photo, corners);
  const pictureCorners = corners.map((corner) => ({
    x: (corner.x - x) * drawScale,
    y: (corner.y - y) * drawScale,
  })) as Corners;
  const picture = drawInGrayscale(photo, corners, drawScale);
  return correctPerspective(
    picture,
    pictureCorners,
    Math.round(paperSize.width * scale),
    Math.round(paperSize.height * scale),
  );
}

function drawInGrayscale(photo: ImageBitmap, corners: Corners, scale: number): GrayImage {
  const { x, y, width, height } = getBounds(photo, corners);
  const canvasSize = { width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
  const data = new Uint8Array(canvasSize.width * canvasSize.height);
  // The canvas is smaller than the photo, to save memory.
  const canvas = new OffscreenCanvas(canvasSize.width, Math.min(ROWS_PER_STRIP, canvasSize.height));
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: true });
  if (!context) throw new Error('The browser could not create a canvas for this photo.');
  context.imageSmoothingQuality = 'high';
  for (let top = 0; top < canvasSize.height; top += ROWS_PER_STRIP) {
    const rowCount = Math.min(ROWS_PER_STRIP, canvasSize.height - top);
    context.drawImage(photo, x, y + top / scale, width, rowCount / scale, 0, 0, width * scale, rowCount);
    convertToGray(
      context.getImageData(0, 0, canvasSize.width, rowCount),
      data.subarray(top * canvasSize.width),
    );
  }
  return { ...canvasSize, data };
}

function getBounds(photo: ImageBitmap, corners: Corners) {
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

const scaleCorners = (corners: Corners, scale: number) =>
  corners.map(({ x, y }) => ({ x: x * scale, y: y * scale })) as Corners;

/** Cuts off a narrow border of the paper, because it often contains shadows. */
function removeBorder(corners: Corners): Corners {
  const getAverage = (getCoordinate: (corner: Point) => number) =>
    corners.reduce((sum, corner) => sum + getCoordinate(corner) / 4, 0);
  const [x, y] = [getAverage((corner) => corner.x), getAverage((corner) => corner.y)];
  const borderFraction = 0.015;
  return corners.map((corner) => ({
    x: corner.x + (x - corner.x) * borderFraction,
    y: corner.y + (y - corner.y) * borderFraction,
  })) as Corners;
}
