/*
 * Maps between a flat page and the four corners of the paper in a photo. One transform, calculated
 * from the corners and the page size, serves both to fill a flat picture pixel by pixel and to
 * locate a part of the page in the photo. The corners must be in order around the paper, starting
 * at the page's top left, because each one is tied to a fixed corner of the rectangle.
 */
import type { Point } from './findEdges';
import type { Corners } from './findPaper';
import type { GrayImage } from './grayImage';

/** Returns the width and height of the paper in the photo, in pixels. */
export function getPaperSize([a, b, c, d]: Corners): { width: number; height: number } {
  // The longer of two opposite sides counts, so the side that looks shorter doesn't reduce the
  // resolution: 300 and 340 pixels give 340.
  return {
    width: Math.max(getDistance(a, b), getDistance(d, c)),
    height: Math.max(getDistance(a, d), getDistance(b, c)),
  };
}

const getDistance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** Rotates the corners clockwise around their center. */
export function rotateCorners(corners: Corners, degrees: number): Corners {
  const angleInRadians = (degrees * Math.PI) / 180;
  // Because y grows downward, a positive angle turns clockwise on the screen: at 90 degrees, a
  // point 10 to the right of the center moves to 10 below it.
  const [sin, cos] = [Math.sin(angleInRadians), Math.cos(angleInRadians)];
  const center = {
    x: corners.reduce((sum, { x }) => sum + x / 4, 0),
    y: corners.reduce((sum, { y }) => sum + y / 4, 0),
  };
  return corners.map(({ x, y }) => ({
    x: center.x + (x - center.x) * cos - (y - center.y) * sin,
    y: center.y + (x - center.x) * sin + (y - center.y) * cos,
  })) as Corners;
}

/** Changes the area between the four corners to a rectangle of the given size. */
export function correctPerspective(
  photo: GrayImage,
  corners: Corners,
  width: number,
  height: number,
): GrayImage {
  const data = new Uint8Array(width * height);
  const { a, b, c, d, e, f, g, h } = getPerspectiveTransform(corners, width, height);
  // The loop goes over the result and looks up each pixel's place in the photo. Going the other
  // way could leave gaps.
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const divisor = g * x + h * y + 1;
      data[y * width + x] = brightnessAt(photo, (a * x + b * y + c) / divisor, (d * x + e * y + f) / divisor);
    }
  }
  return { width, height, data };
}

/** Returns the corners of a part of the page in the original photo. */
export function getPartCorners(
  part: { left: number; top: number; right: number; bottom: number },
  corners: Corners,
  width: number,
  height: number,
): Corners {
  // `width` and `height` are the size of the page in which `part` is measured, not the size of the
  // photo.
  const { a, b, c, d, e, f, g, h } = getPerspectiveTransform(corners, width, height);
  const toPhotoPoint = (x: number, y: number): Point => {
    const divisor = g * x + h * y + 1;
    return { x: (a * x + b * y + c) / divisor, y: (d * x + e * y + f) / divisor };
  };
  const { left, top, right, bottom } = part;
  // The points keep the order of `Corners`, so the result can be used as corners again.
  return [
    toPhotoPoint(left, top),
    toPhotoPoint(right, top),
    toPhotoPoint(right, bottom),
    toPhotoPoint(left, bottom),
  ];
}

function brightnessAt({ width, height, data }: GrayImage, x: number, y: number): number {
  // The limit of width - 2 keeps the right neighbor inside the picture, which must be at least 2
  // pixels wide and high. Points outside take the brightness of the edge: with width 10, x = 12
  // gives left 8 and fraction 1, which is pixel 9.
  const left = Math.min(Math.max(Math.floor(x), 0), width - 2);
  const top = Math.min(Math.max(Math.floor(y), 0), height - 2);
  const fractionX = Math.min(Math.max(x - left, 0), 1);
  const fractionY = Math.min(Math.max(y - top, 0), 1);
  const index = top * width + left;
  const brightnessAbove = data[index]! * (1 - fractionX) + data[index + 1]! * fractionX;
  const brightnessBelow = data[index + width]! * (1 - fractionX) + data[index + width + 1]! * fractionX;
  return brightnessAbove * (1 - fractionY) + brightnessBelow * fractionY;
}

/** Calculates the numbers that are needed to correct the perspective of a photo. */
function getPerspectiveTransform([p, q, r, s]: Corners, width: number, height: number) {
  // `bend` is zero if the corners form a parallelogram. Then g and h are 0 and every divisor is 1.
  const [bend, up, left] = [
    { x: p.x - q.x + r.x - s.x, y: p.y - q.y + r.y - s.y },
    { x: q.x - r.x, y: q.y - r.y },
    { x: s.x - r.x, y: s.y - r.y },
  ];
  // This is 0 if q, r and s lie on one line, and then no usable transform exists.
  const determinant = up.x * left.y - left.x * up.y;
  const perspectiveX = (bend.x * left.y - left.x * bend.y) / determinant;
  const perspectiveY = (up.x * bend.y - bend.x * up.y) / determinant;
  // At (0, 0) these numbers give p, and at (width, 0) they give q, since the factor 1 +
  // perspectiveX cancels out.
  return {
    a: (q.x - p.x + perspectiveX * q.x) / width,
    b: (s.x - p.x + perspectiveY * s.x) / height,
    c: p.x,
    d: (q.y - p.y + perspectiveX * q.y) / width,
    e: (s.y - p.y + perspectiveY * s.y) / height,
    f: p.y,
    g: perspectiveX / width,
    h: perspectiveY / height,
  };
}
