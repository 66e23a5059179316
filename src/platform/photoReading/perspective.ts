import type { Point } from './findEdges';
import type { Corners } from './findPaper';
import type { Grey } from './grayImage';

/** How long the sides of the paper are, seen from straight above. */
export function paperSize([a, b, c, d]: Corners): { width: number; height: number } {
  return {
    width: Math.max(distance(a, b), distance(d, c)),
    height: Math.max(distance(a, d), distance(b, c)),
  };
}

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** Turns the corners around their middle, in degrees, clockwise. */
export function turned(corners: Corners, degrees: number): Corners {
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const middle = {
    x: corners.reduce((sum, { x }) => sum + x / 4, 0),
    y: corners.reduce((sum, { y }) => sum + y / 4, 0),
  };
  return corners.map(({ x, y }) => ({
    x: middle.x + (x - middle.x) * cos - (y - middle.y) * sin,
    y: middle.y + (x - middle.x) * sin + (y - middle.y) * cos,
  })) as Corners;
}

/** Draws what lies between the four corners as an upright picture of that size. */
export function flatten(photo: Grey, corners: Corners, width: number, height: number): Grey {
  const data = new Uint8Array(width * height);
  const { a, b, c, d, e, f, g, h } = perspective(corners, width, height);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const depth = g * x + h * y + 1;
      data[y * width + x] = lightAt(photo, (a * x + b * y + c) / depth, (d * x + e * y + f) / depth);
    }
  }
  return { width, height, data };
}

/** The corners, in the photo, of a part of its flat picture. */
export function cornersOf(
  part: { left: number; top: number; right: number; bottom: number },
  corners: Corners,
  width: number,
  height: number,
): Corners {
  const { a, b, c, d, e, f, g, h } = perspective(corners, width, height);
  const place = (x: number, y: number): Point => {
    const depth = g * x + h * y + 1;
    return { x: (a * x + b * y + c) / depth, y: (d * x + e * y + f) / depth };
  };
  const { left, top, right, bottom } = part;
  return [place(left, top), place(right, top), place(right, bottom), place(left, bottom)];
}

function lightAt({ width, height, data }: Grey, x: number, y: number): number {
  const left = Math.min(Math.max(Math.floor(x), 0), width - 2);
  const top = Math.min(Math.max(Math.floor(y), 0), height - 2);
  const right = Math.min(Math.max(x - left, 0), 1);
  const down = Math.min(Math.max(y - top, 0), 1);
  const at = top * width + left;
  const above = data[at]! * (1 - right) + data[at + 1]! * right;
  const below = data[at + width]! * (1 - right) + data[at + width + 1]! * right;
  return above * (1 - down) + below * down;
}

/** The perspective that puts a picture's pixel (x, y) on the photo: ((ax + by + c), (dx + ey + f)) / (gx + hy + 1). */
function perspective([p, q, r, s]: Corners, width: number, height: number) {
  const [bend, up, left] = [
    { x: p.x - q.x + r.x - s.x, y: p.y - q.y + r.y - s.y },
    { x: q.x - r.x, y: q.y - r.y },
    { x: s.x - r.x, y: s.y - r.y },
  ];
  const across = up.x * left.y - left.x * up.y;
  const g = (bend.x * left.y - left.x * bend.y) / across;
  const h = (up.x * bend.y - bend.x * up.y) / across;
  return {
    a: (q.x - p.x + g * q.x) / width,
    b: (s.x - p.x + h * s.x) / height,
    c: p.x,
    d: (q.y - p.y + g * q.y) / width,
    e: (s.y - p.y + h * s.y) / height,
    f: p.y,
    g: g / width,
    h: h / height,
  };
}
