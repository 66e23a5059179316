import type { Grey } from './grayImage';

export interface Point {
  x: number;
  y: number;
}

/** A straight line: all points where x · `right` + y · `down` is `far`. Beyond it, the picture is lighter. */
interface Line {
  right: number;
  down: number;
  far: number;
}

export interface Edge extends Line {
  /** How clearly the light changes between two of its points: 1 all the way, 0 not at all, less if it gets darker. */
  shows(from: Point, to: Point): number;
}

/** A tenth more light is as good an edge as any: paper is often hardly lighter than its table. */
const CLEAR = 0.1;
/** In places darker than this, the camera's noise would be one too. */
const DARK = 40;
/** What lies outside the photo speaks neither for an edge nor against it. */
const UNSEEN = 0.5;
/** Enough for a sheet on grained wood or in the shadow of a hand, whose edges are found as well. */
const MOST = 36;
/** In votes: no side of a sheet with print on it is shorter. */
const SHORTEST = 10;

/** The most striking straight edges in a small picture (some 240 pixels), and the picture's own four. */
export function findEdges(picture: Grey): Edge[] {
  const { width, height } = picture;
  const rim = [
    { right: 1, down: 0, far: 0 },
    { right: 0, down: 1, far: 0 },
    { right: -1, down: 0, far: -width },
    { right: 0, down: -1, far: -height },
  ];
  return [...straightLines(picture), ...rim].map((line) => ({ ...line, shows: lightAlong(picture, line) }));
}

/** A pixel at which the light changes. Its place is told from the picture's middle. */
interface Step {
  x: number;
  y: number;
  /** Where it gets lighter, in degrees. */
  towards: number;
  /** Up to 4, so that paper on grained wood comes before the grain. */
  votes: number;
}

const directions = Array.from({ length: 360 }, (_, degrees) => ({
  right: Math.cos((degrees * Math.PI) / 180),
  down: Math.sin((degrees * Math.PI) / 180),
}));
/** By how many degrees noise may turn a step. */
const DOUBT = 6;

/** Each step of light votes for all lines that may run through it. The line with most votes wins, and keeps its voters. */
function straightLines(picture: Grey): Line[] {
  const reach = Math.ceil(Math.hypot(picture.width, picture.height) / 2) + 1;
  const counts = directions.map(() => new Float32Array(2 * reach + 1));
  const leaders = directions.map(() => ({ place: 0, votes: 0, isKnown: false }));
  const vote = ({ x, y, towards, votes }: Step, sign: 1 | -1) => {
    for (let near = towards - DOUBT; near <= towards + DOUBT; near += 1) {
      const n = (near + 360) % 360;
      const { right, down } = directions[n]!;
      counts[n]![Math.round(x * right + y * down) + reach]! += sign * votes;
      leaders[n]!.isKnown = false;
    }
  };
  let steps = stepsOf(picture);
  for (const step of steps) vote(step, 1);

  const lines: Line[] = [];
  while (lines.length < MOST) {
    for (const [n, leader] of leaders.entries()) {
      if (!leader.isKnown) Object.assign(leader, leaderOf(counts[n]!));
    }
    const winner = leaders.reduce((best, { votes }, n) => (votes > leaders[best]!.votes ? n : best), 0);
    if (leaders[winner]!.votes < SHORTEST) break;
    const line = { ...directions[winner]!, far: leaders[winner]!.place - reach };
    const voters = steps.filter((step) => belongs(step, line));
    for (const step of voters) vote(step, -1);
    steps = steps.filter((step) => !belongs(step, line));
    const { right, down, far } = straightened(line, voters);
    lines.push({ right, down, far: far + (right * picture.width + down * picture.height) / 2 });
  }
  return lines;
}

/** A soft edge is some pixels wide. */
function belongs({ x, y, towards }: Step, { right, down, far }: Line): boolean {
  const step = directions[towards]!;
  return Math.abs(x * right + y * down - far) < 3 && step.right * right + step.down * down > 0.994;
}

/** The same line, laid through the middle of its steps. */
function straightened({ right, down, far }: Line, steps: Step[]): Line {
  let [all, off, along, lean, length] = [0, 0, 0, 0, 0];
  for (const { x, y, votes } of steps) {
    const away = x * right + y * down - far;
    const place = y * right - x * down;
    all += votes;
    off += votes * away;
    along += votes * place;
    lean += votes * away * place;
    length += votes * place * place;
  }
  const slope = (lean - (off * along) / all) / (length - (along * along) / all);
  const size = Math.hypot(1, slope);
  return {
    right: (right + slope * down) / size,
    down: (down - slope * right) / size,
    far: (far + (off - slope * along) / all) / size,
  };
}

function leaderOf(counts: Float32Array) {
  let place = 0;
  for (let n = 1; n < counts.length; n += 1) if (counts[n]! > counts[place]!) place = n;
  return { place, votes: counts[place]!, isKnown: true };
}

function stepsOf({ width, height, data }: Grey): Step[] {
  const steps: Step[] = [];
  for (let y = 1; y < height - 1; y += 1) {
    for (let x = 1; x < width - 1; x += 1) {
      const at = y * width + x;
      const right = data[at + 1]! - data[at - 1]!;
      const down = data[at + width]! - data[at - width]!;
      const votes = Math.hypot(right, down) / Math.max(data[at]!, DARK) / CLEAR;
      if (votes < 0.25) continue;
      const degrees = Math.round((Math.atan2(down, right) * 180) / Math.PI);
      steps.push({
        x: x + 0.5 - width / 2,
        y: y + 0.5 - height / 2,
        towards: (degrees + 360) % 360,
        votes: Math.min(votes, 4),
      });
    }
  }
  return steps;
}

function lightAlong({ width, height, data }: Grey, { right, down, far }: Line): Edge['shows'] {
  const lightAt = (x: number, y: number) =>
    x < 0 || y < 0 || x >= width || y >= height ? null : data[Math.floor(y) * width + Math.floor(x)]!;
  const stepAt = (x: number, y: number) => {
    const beyond = lightAt(x + 2 * right, y + 2 * down);
    const before = lightAt(x - 2 * right, y - 2 * down);
    if (beyond === null || before === null) return UNSEEN;
    return Math.max(-1, Math.min((beyond - before) / Math.max(beyond, before, DARK) / CLEAR, 1));
  };
  // Summed up, so that the line's ends tell of all that is between them.
  const reach = width + height;
  const sums = new Float32Array(2 * reach + 1);
  for (let n = 0; n < 2 * reach; n += 1) {
    sums[n + 1] = sums[n]! + stepAt(right * far - down * (n - reach), down * far + right * (n - reach));
  }
  const placeOf = ({ x, y }: Point) => Math.round(y * right - x * down) + reach;
  return (from, to) => {
    const [start, end] = [placeOf(from), placeOf(to)];
    return start === end ? 0 : (sums[end]! - sums[start]!) / (end - start);
  };
}
