import type { GrayImage } from './grayImage';

export interface Point {
  x: number;
  y: number;
}

/** A straight line, described by its normal vector and its distance from the origin. */
interface Line {
  normalX: number;
  normalY: number;
  distance: number;
}

export interface Edge extends Line {
  /** Returns how clear the edge is between two points: 1 is very clear, 0 means no edge. */
  getContrast(from: Point, to: Point): number;
}

/** If the brightness differs by 10%, the edge counts as completely clear. */
const FULL_CONTRAST = 0.1;
/** Pixels that are darker than this get this brightness. This hides camera noise in dark areas. */
const MIN_BRIGHTNESS = 40;
/** The contrast outside the photo is unknown, so this medium value is used. */
const CONTRAST_OUTSIDE_PHOTO = 0.5;
/** The maximum number of edges to find in a photo. */
const MAX_EDGES = 36;
/** An edge is ignored if fewer pixels than this belong to it. */
const MIN_VOTES = 10;

/** Finds the clearest straight edges in a picture. The borders of the picture are included. */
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
    getContrast: createContrastFunction(picture, line),
  }));
}

/** A pixel where the brightness changes. */
interface BrightnessChange {
  x: number;
  y: number;
  /** The direction in which the picture gets lighter, in degrees. */
  angle: number;
  /** How much the brightness changes. The value is between 0.25 and 4. */
  votes: number;
}

const normalVectorByAngle = Array.from({ length: 360 }, (_, degrees) => ({
  normalX: Math.cos((degrees * Math.PI) / 180),
  normalY: Math.sin((degrees * Math.PI) / 180),
}));
/** The maximum error of a measured angle, in degrees. */
const ANGLE_TOLERANCE = 6;

/** Finds straight lines with a Hough transform. */
function findStraightLines(picture: GrayImage): Line[] {
  const maxDistance = Math.ceil(Math.hypot(picture.width, picture.height) / 2) + 1;
  const voteCountsByAngle = normalVectorByAngle.map(() => new Float32Array(2 * maxDistance + 1));
  const bestDistanceByAngle = normalVectorByAngle.map(() => ({
    distanceIndex: 0,
    votes: 0,
    isUpToDate: false,
  }));
  const addVotes = ({ x, y, angle, votes }: BrightnessChange, sign: 1 | -1) => {
    for (
      let nearbyAngle = angle - ANGLE_TOLERANCE;
      nearbyAngle <= angle + ANGLE_TOLERANCE;
      nearbyAngle += 1
    ) {
      const angleIndex = (nearbyAngle + 360) % 360;
      const { normalX, normalY } = normalVectorByAngle[angleIndex]!;
      voteCountsByAngle[angleIndex]![Math.round(x * normalX + y * normalY) + maxDistance]! += sign * votes;
      bestDistanceByAngle[angleIndex]!.isUpToDate = false;
    }
  };
  let brightnessChanges = findBrightnessChanges(picture);
  for (const brightnessChange of brightnessChanges) addVotes(brightnessChange, 1);

  const lines: Line[] = [];
  while (lines.length < MAX_EDGES) {
    for (const [n, bestDistance] of bestDistanceByAngle.entries()) {
      if (!bestDistance.isUpToDate) Object.assign(bestDistance, findBestDistance(voteCountsByAngle[n]!));
    }
    const bestAngle = bestDistanceByAngle.reduce(
      (best, { votes }, n) => (votes > bestDistanceByAngle[best]!.votes ? n : best),
      0,
    );
    if (bestDistanceByAngle[bestAngle]!.votes < MIN_VOTES) break;
    const line = {
      ...normalVectorByAngle[bestAngle]!,
      distance: bestDistanceByAngle[bestAngle]!.distanceIndex - maxDistance,
    };
    const changesOnLine = brightnessChanges.filter((brightnessChange) => isOnLine(brightnessChange, line));
    for (const brightnessChange of changesOnLine) addVotes(brightnessChange, -1);
    brightnessChanges = brightnessChanges.filter((brightnessChange) => !isOnLine(brightnessChange, line));
    const { normalX, normalY, distance } = fitLine(line, changesOnLine);
    lines.push({
      normalX,
      normalY,
      distance: distance + (normalX * picture.width + normalY * picture.height) / 2,
    });
  }
  return lines;
}

/** True if the pixel belongs to the line or is very close to it. */
function isOnLine({ x, y, angle }: BrightnessChange, { normalX, normalY, distance }: Line): boolean {
  const normalVector = normalVectorByAngle[angle]!;
  return (
    Math.abs(x * normalX + y * normalY - distance) < 3 &&
    normalVector.normalX * normalX + normalVector.normalY * normalY > 0.994
  );
}

/** Corrects the position and the angle of a line, so that it fits the pixels best. */
function fitLine({ normalX, normalY, distance }: Line, brightnessChanges: BrightnessChange[]): Line {
  let [totalVotes, sumDistance, sumPosition, sumProduct, sumSquares] = [0, 0, 0, 0, 0];
  for (const { x, y, votes } of brightnessChanges) {
    const distanceToLine = x * normalX + y * normalY - distance;
    const positionOnLine = y * normalX - x * normalY;
    totalVotes += votes;
    sumDistance += votes * distanceToLine;
    sumPosition += votes * positionOnLine;
    sumProduct += votes * distanceToLine * positionOnLine;
    sumSquares += votes * positionOnLine * positionOnLine;
  }
  const slope =
    (sumProduct - (sumDistance * sumPosition) / totalVotes) /
    (sumSquares - (sumPosition * sumPosition) / totalVotes);
  const vectorLength = Math.hypot(1, slope);
  return {
    normalX: (normalX + slope * normalY) / vectorLength,
    normalY: (normalY - slope * normalX) / vectorLength,
    distance: (distance + (sumDistance - slope * sumPosition) / totalVotes) / vectorLength,
  };
}

function findBestDistance(voteCounts: Float32Array) {
  let distanceIndex = 0;
  for (let n = 1; n < voteCounts.length; n += 1)
    if (voteCounts[n]! > voteCounts[distanceIndex]!) distanceIndex = n;
  return { distanceIndex, votes: voteCounts[distanceIndex]!, isUpToDate: true };
}

function findBrightnessChanges({ width, height, data }: GrayImage): BrightnessChange[] {
  const brightnessChanges: BrightnessChange[] = [];
  for (let y = 1; y < height - 1; y += 1) {
    for (let x = 1; x < width - 1; x += 1) {
      const index = y * width + x;
      const gradientX = data[index + 1]! - data[index - 1]!;
      const gradientY = data[index + width]! - data[index - width]!;
      const votes = Math.hypot(gradientX, gradientY) / Math.max(data[index]!, MIN_BRIGHTNESS) / FULL_CONTRAST;
      if (votes < 0.25) continue;
      const degrees = Math.round((Math.atan2(gradientY, gradientX) * 180) / Math.PI);
      brightnessChanges.push({
        x: x + 0.5 - width / 2,
        y: y + 0.5 - height / 2,
        angle: (degrees + 360) % 360,
        votes: Math.min(votes, 4),
      });
    }
  }
  return brightnessChanges;
}

function createContrastFunction(
  { width, height, data }: GrayImage,
  { normalX, normalY, distance }: Line,
): Edge['getContrast'] {
  const brightnessAt = (x: number, y: number) =>
    x < 0 || y < 0 || x >= width || y >= height ? null : data[Math.floor(y) * width + Math.floor(x)]!;
  const contrastAt = (x: number, y: number) => {
    const brightnessInside = brightnessAt(x + 2 * normalX, y + 2 * normalY);
    const brightnessOutside = brightnessAt(x - 2 * normalX, y - 2 * normalY);
    if (brightnessInside === null || brightnessOutside === null) return CONTRAST_OUTSIDE_PHOTO;
    return Math.max(
      -1,
      Math.min(
        (brightnessInside - brightnessOutside) /
          Math.max(brightnessInside, brightnessOutside, MIN_BRIGHTNESS) /
          FULL_CONTRAST,
        1,
      ),
    );
  };
  // No pixel is farther away from the center of the picture than this.
  const maxDistance = width + height;
  const contrastSums = new Float32Array(2 * maxDistance + 1);
  for (let n = 0; n < 2 * maxDistance; n += 1) {
    contrastSums[n + 1] =
      contrastSums[n]! +
      contrastAt(
        normalX * distance - normalY * (n - maxDistance),
        normalY * distance + normalX * (n - maxDistance),
      );
  }
  const getPositionOnLine = ({ x, y }: Point) => Math.round(y * normalX - x * normalY) + maxDistance;
  return (from, to) => {
    const [start, end] = [getPositionOnLine(from), getPositionOnLine(to)];
    return start === end ? 0 : (contrastSums[end]! - contrastSums[start]!) / (end - start);
  };
}
