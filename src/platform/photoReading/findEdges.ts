import type { GrayImage } from './grayImage';

export interface Point {
  x: number;
  y: number;
}

/** A straight line: all points where x · normalX + y · normalY = distance. The picture is lighter on the far side. */
interface Line {
  normalX: number;
  normalY: number;
  distance: number;
}

export interface Edge extends Line {
  /**
   * How clear the edge is between two of its points: 1 is a clear edge, 0 is none, and negative values mean that it
   * gets darker instead.
   */
  getContrast(from: Point, to: Point): number;
}

/** A difference in brightness of 10% counts as a clear edge, because paper is often hardly lighter than the table. */
const FULL_CONTRAST = 0.1;
/** Darker pixels are treated as this bright. Otherwise, camera noise in dark areas would count as edges. */
const MIN_BRIGHTNESS = 40;
/** The part of an edge outside the photo is unknown, so it gets a medium value. */
const CONTRAST_OUTSIDE_PHOTO = 0.5;
/** Enough to include the edges of the paper even if wood grain or the shadow of a hand add many others. */
const MAX_EDGES = 36;
/** An edge needs at least this many votes. All sides of a printed receipt have more. */
const MIN_VOTES = 10;

/**
 * Finds the clearest straight edges in a small picture (about 240 pixels), and adds the four borders of the picture.
 */
export function findEdges(picture: GrayImage): Edge[] {
  const { width, height } = picture;
  const pictureBorders = [
    { normalX: 1, normalY: 0, distance: 0 },
    { normalX: 0, normalY: 1, distance: 0 },
    { normalX: -1, normalY: 0, distance: -width },
    { normalX: 0, normalY: -1, distance: -height },
  ];
  return [...findStraightLines(picture), ...pictureBorders].map((line) => ({
    ...line,
    getContrast: measureContrastAlong(picture, line),
  }));
}

/** A pixel where the brightness changes. The position is relative to the center of the picture. */
interface BrightnessStep {
  x: number;
  y: number;
  /** The direction in which it gets lighter, in degrees. */
  angle: number;
  /** Its weight. It is limited to 4, so that paper on wood ranks above the wood grain. */
  votes: number;
}

const directions = Array.from({ length: 360 }, (_, degrees) => ({
  normalX: Math.cos((degrees * Math.PI) / 180),
  normalY: Math.sin((degrees * Math.PI) / 180),
}));
/** Noise can change the angle of a step by this many degrees. */
const ANGLE_TOLERANCE = 6;

/**
 * Finds lines with a Hough transform: each brightness step votes for all lines that it may belong to. The line with the
 * most votes is taken, its steps are removed, and the search continues.
 */
function findStraightLines(picture: GrayImage): Line[] {
  const maxDistance = Math.ceil(Math.hypot(picture.width, picture.height) / 2) + 1;
  const counts = directions.map(() => new Float32Array(2 * maxDistance + 1));
  const bestDistances = directions.map(() => ({ distanceIndex: 0, votes: 0, isUpToDate: false }));
  const addVotes = ({ x, y, angle, votes }: BrightnessStep, sign: 1 | -1) => {
    for (
      let nearbyAngle = angle - ANGLE_TOLERANCE;
      nearbyAngle <= angle + ANGLE_TOLERANCE;
      nearbyAngle += 1
    ) {
      const n = (nearbyAngle + 360) % 360;
      const { normalX, normalY } = directions[n]!;
      counts[n]![Math.round(x * normalX + y * normalY) + maxDistance]! += sign * votes;
      bestDistances[n]!.isUpToDate = false;
    }
  };
  let steps = findBrightnessSteps(picture);
  for (const step of steps) addVotes(step, 1);

  const lines: Line[] = [];
  while (lines.length < MAX_EDGES) {
    for (const [n, bestDistance] of bestDistances.entries()) {
      if (!bestDistance.isUpToDate) Object.assign(bestDistance, findBestDistance(counts[n]!));
    }
    const bestAngle = bestDistances.reduce(
      (best, { votes }, n) => (votes > bestDistances[best]!.votes ? n : best),
      0,
    );
    if (bestDistances[bestAngle]!.votes < MIN_VOTES) break;
    const line = {
      ...directions[bestAngle]!,
      distance: bestDistances[bestAngle]!.distanceIndex - maxDistance,
    };
    const lineSteps = steps.filter((step) => isOnLine(step, line));
    for (const step of lineSteps) addVotes(step, -1);
    steps = steps.filter((step) => !isOnLine(step, line));
    const { normalX, normalY, distance } = fitLine(line, lineSteps);
    lines.push({
      normalX,
      normalY,
      distance: distance + (normalX * picture.width + normalY * picture.height) / 2,
    });
  }
  return lines;
}

/** Allows some distance, because a soft edge is several pixels wide. */
function isOnLine({ x, y, angle }: BrightnessStep, { normalX, normalY, distance }: Line): boolean {
  const step = directions[angle]!;
  return (
    Math.abs(x * normalX + y * normalY - distance) < 3 &&
    step.normalX * normalX + step.normalY * normalY > 0.994
  );
}

/** Moves and rotates the line to fit its steps (weighted linear regression). */
function fitLine({ normalX, normalY, distance }: Line, steps: BrightnessStep[]): Line {
  let [totalVotes, sumDistance, sumPosition, sumProduct, sumSquares] = [0, 0, 0, 0, 0];
  for (const { x, y, votes } of steps) {
    const distanceToLine = x * normalX + y * normalY - distance;
    const position = y * normalX - x * normalY;
    totalVotes += votes;
    sumDistance += votes * distanceToLine;
    sumPosition += votes * position;
    sumProduct += votes * distanceToLine * position;
    sumSquares += votes * position * position;
  }
  const slope =
    (sumProduct - (sumDistance * sumPosition) / totalVotes) /
    (sumSquares - (sumPosition * sumPosition) / totalVotes);
  const size = Math.hypot(1, slope);
  return {
    normalX: (normalX + slope * normalY) / size,
    normalY: (normalY - slope * normalX) / size,
    distance: (distance + (sumDistance - slope * sumPosition) / totalVotes) / size,
  };
}

function findBestDistance(counts: Float32Array) {
  let distanceIndex = 0;
  for (let n = 1; n < counts.length; n += 1) if (counts[n]! > counts[distanceIndex]!) distanceIndex = n;
  return { distanceIndex, votes: counts[distanceIndex]!, isUpToDate: true };
}

function findBrightnessSteps({ width, height, data }: GrayImage): BrightnessStep[] {
  const steps: BrightnessStep[] = [];
  for (let y = 1; y < height - 1; y += 1) {
    for (let x = 1; x < width - 1; x += 1) {
      const index = y * width + x;
      const gradientX = data[index + 1]! - data[index - 1]!;
      const gradientY = data[index + width]! - data[index - width]!;
      const votes = Math.hypot(gradientX, gradientY) / Math.max(data[index]!, MIN_BRIGHTNESS) / FULL_CONTRAST;
      if (votes < 0.25) continue;
      const degrees = Math.round((Math.atan2(gradientY, gradientX) * 180) / Math.PI);
      steps.push({
        x: x + 0.5 - width / 2,
        y: y + 0.5 - height / 2,
        angle: (degrees + 360) % 360,
        votes: Math.min(votes, 4),
      });
    }
  }
  return steps;
}

function measureContrastAlong(
  { width, height, data }: GrayImage,
  { normalX, normalY, distance }: Line,
): Edge['getContrast'] {
  const brightnessAt = (x: number, y: number) =>
    x < 0 || y < 0 || x >= width || y >= height ? null : data[Math.floor(y) * width + Math.floor(x)]!;
  const contrastAt = (x: number, y: number) => {
    const beyond = brightnessAt(x + 2 * normalX, y + 2 * normalY);
    const before = brightnessAt(x - 2 * normalX, y - 2 * normalY);
    if (beyond === null || before === null) return CONTRAST_OUTSIDE_PHOTO;
    return Math.max(
      -1,
      Math.min((beyond - before) / Math.max(beyond, before, MIN_BRIGHTNESS) / FULL_CONTRAST, 1),
    );
  };
  // Prefix sums, so that the average contrast between any two points can be calculated quickly.
  const maxDistance = width + height;
  const sums = new Float32Array(2 * maxDistance + 1);
  for (let n = 0; n < 2 * maxDistance; n += 1) {
    sums[n + 1] =
      sums[n]! +
      contrastAt(
        normalX * distance - normalY * (n - maxDistance),
        normalY * distance + normalX * (n - maxDistance),
      );
  }
  const getPosition = ({ x, y }: Point) => Math.round(y * normalX - x * normalY) + maxDistance;
  return (from, to) => {
    const [start, end] = [getPosition(from), getPosition(to)];
    return start === end ? 0 : (sums[end]! - sums[start]!) / (end - start);
  };
}
