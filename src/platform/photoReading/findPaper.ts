import { type Grey, withoutInk } from './grey';

export interface Point {
  x: number;
  y: number;
}

/** Clockwise from the corner nearest to the picture's top left. */
export type Corners = [Point, Point, Point, Point];

/** How sharp a step of light ends the paper: from a white table to a dark one. */
const STEPS = [0.02, 0.06];

/**
 * Finds the sheet of paper in a small picture (some 240 pixels): a light, even area with print on it and four straight
 * sides. Null when nothing looks like that, or when the paper fills the picture.
 */
export function findPaper(picture: Grey): Corners | null {
  const whole = picture.data.length;
  const plain = withoutInk(picture, Math.max(2, Math.round(Math.max(picture.width, picture.height) / 80)));
  let best: { corners: Corners; worth: number } | null = null;
  for (const step of STEPS) {
    for (const area of evenAreas(plain, step, whole * 0.05)) {
      const worthAtMost = printOn(area, picture, plain);
      if (worthAtMost <= (best?.worth ?? 0)) continue;
      const corners = fourSides(outline(area, picture.width));
      if (!corners) continue;
      const size = areaOf(corners);
      const share = area.length / size;
      const worth = worthAtMost * share ** 4;
      const isSheet = share > 0.85 && share < 1.1 && size < whole * 0.95;
      if (isSheet && worth > (best?.worth ?? 0)) best = { corners, worth };
    }
  }
  return best && inOrder(best.corners);
}

/** Areas in which the light changes by no more than `step` from one pixel to the next, as lists of their pixels. */
function evenAreas({ width, data }: Grey, step: number, least: number): Int32Array[] {
  const areas: Int32Array[] = [];
  const seen = new Uint8Array(data.length);
  const found = new Int32Array(data.length);
  for (let start = 0; start < data.length; start += 1) {
    if (seen[start]) continue;
    seen[start] = 1;
    found[0] = start;
    let count = 1;
    for (let n = 0; n < count; n += 1) {
      const at = found[n]!;
      const light = data[at]!;
      const visit = (next: number) => {
        if (seen[next]) return;
        const other = data[next]!;
        if (Math.abs(light - other) > step * Math.max(light, other, 40)) return;
        seen[next] = 1;
        found[count] = next;
        count += 1;
      };
      const x = at % width;
      if (x > 0) visit(at - 1);
      if (x < width - 1) visit(at + 1);
      if (at >= width) visit(at - width);
      if (at < data.length - width) visit(at + width);
    }
    if (count > least) areas.push(found.slice(0, count));
  }
  return areas;
}

/** How much print the area carries. It counts for more the lighter the ground: gravel has dark spots too. */
function printOn(area: Int32Array, picture: Grey, plain: Grey): number {
  let ink = 0;
  let light = 0;
  for (const at of area) {
    light += plain.data[at]!;
    if (picture.data[at]! < plain.data[at]! * 0.8) ink += 1;
  }
  return ink * (light / area.length) ** 4;
}

/** The convex outline of an area, clockwise. */
function outline(area: Int32Array, width: number): Point[] {
  // Only the ends of each row can lie on it.
  const ends = new Map<number, [number, number]>();
  for (const at of area) {
    const [x, y] = [at % width, Math.floor(at / width)];
    const row = ends.get(y);
    if (!row) ends.set(y, [x, x]);
    else if (x < row[0]) row[0] = x;
    else if (x > row[1]) row[1] = x;
  }
  const points = [...ends]
    .sort(([a], [b]) => a - b)
    .flatMap(([y, [left, right]]) => [
      { x: left, y },
      { x: right + 1, y },
      { x: left, y: y + 1 },
      { x: right + 1, y: y + 1 },
    ])
    .sort((a, b) => a.x - b.x || a.y - b.y);
  const half = (sorted: Point[]) => {
    const hull: Point[] = [];
    for (const point of sorted) {
      while (hull.length > 1 && turn(hull.at(-2)!, hull.at(-1)!, point) <= 0) hull.pop();
      hull.push(point);
    }
    return hull.slice(0, -1);
  };
  return [...half(points), ...half(points.toReversed())];
}

const turn = (a: Point, b: Point, c: Point) => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

/** Drops the side that costs the least, by prolonging its neighbours until they meet, down to four. */
function fourSides(hull: Point[]): Corners | null {
  const corners = [...hull];
  while (corners.length > 4) {
    let cheapest: { at: number; meet: Point; cost: number } | null = null;
    for (let at = 0; at < corners.length; at += 1) {
      const [before, from, to, after] = [-1, 0, 1, 2].map(
        (n) => corners[(at + n + corners.length) % corners.length]!,
      ) as Corners;
      const meet = crossing(before, from, after, to);
      if (!meet) continue;
      const cost = turn(from, meet, to);
      if (cost < (cheapest?.cost ?? Number.POSITIVE_INFINITY)) cheapest = { at, meet, cost };
    }
    if (!cheapest) return null;
    const { at, meet } = cheapest;
    corners[at] = meet;
    corners.splice((at + 1) % corners.length, 1);
  }
  return corners.length === 4 ? (corners as Corners) : null;
}

function crossing(a: Point, b: Point, c: Point, d: Point): Point | null {
  const [ab, cd] = [
    { x: b.x - a.x, y: b.y - a.y },
    { x: d.x - c.x, y: d.y - c.y },
  ];
  const across = ab.x * cd.y - ab.y * cd.x;
  if (Math.abs(across) < 1e-6) return null;
  const share = ((c.x - a.x) * cd.y - (c.y - a.y) * cd.x) / across;
  return share < 1 ? null : { x: a.x + ab.x * share, y: a.y + ab.y * share };
}

const areaOf = (corners: Corners) =>
  Math.abs(
    corners.reduce((sum, { x, y }, n) => {
      const next = corners[(n + 1) % 4]!;
      return sum + x * next.y - next.x * y;
    }, 0),
  ) / 2;

function inOrder(corners: Corners): Corners {
  const first = corners.reduce(
    (best, { x, y }, n) => (x + y < corners[best]!.x + corners[best]!.y ? n : best),
    0,
  );
  const ordered = corners.map((_, n) => corners[(first + n) % 4]!) as Corners;
  return turn(ordered[0], ordered[1], ordered[2]) > 0
    ? ordered
    : [ordered[0], ordered[3], ordered[2], ordered[1]];
}
