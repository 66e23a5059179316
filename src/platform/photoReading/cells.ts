import type { BoundingBox } from '../textReader';
import { type GrayImage, INK_THRESHOLD } from './grayImage';

/** The page is divided into squares of this many pixels, to find ink faster. */
const SQUARE_SIZE = 4;
/** A receipt has a few hundred words and accents. More pieces than this are mostly noise, for example from cloth. */
const MAX_PIECES = 1000;

export interface Cell extends BoundingBox {
  /** The indexes of its squares in the grid. */
  squares: number[];
}

/**
 * Finds groups of words that are close together, such as a name, a price or a title. Ignores ruled lines, bar codes and
 * specks.
 */
export function findCells(page: GrayImage, textHeight: number): Cell[] {
  const grid = createInkGrid(page);
  const pieces = findConnectedSquares(grid).sort((a, b) => b.squares.length - a.squares.length);
  const words = mergeAccents(pieces.slice(0, MAX_PIECES), textHeight);
  return mergeWords(words, textHeight).filter((cell) => isPrintedText(cell, grid, textHeight));
}

interface Grid {
  width: number;
  height: number;
  /** The number of dark pixels in each square. */
  ink: Uint8Array;
}

function createInkGrid({ width, height, data }: GrayImage): Grid {
  const grid = { width: Math.ceil(width / SQUARE_SIZE), height: Math.ceil(height / SQUARE_SIZE) };
  const ink = new Uint8Array(grid.width * grid.height);
  for (let y = 0; y < height; y += 1) {
    const row = Math.floor(y / SQUARE_SIZE) * grid.width;
    for (let x = 0; x < width; x += 1) {
      if (data[y * width + x]! < INK_THRESHOLD) ink[row + Math.floor(x / SQUARE_SIZE)]! += 1;
    }
  }
  return { ...grid, ink };
}

/** Groups squares with ink that touch each other, or that have one empty square between them in the same row. */
function findConnectedSquares({ width, height, ink }: Grid): Cell[] {
  const cells: Cell[] = [];
  const seen = new Uint8Array(ink.length);
  for (let first = 0; first < ink.length; first += 1) {
    if (seen[first] || !ink[first]) continue;
    seen[first] = 1;
    const squares = [first];
    for (let n = 0; n < squares.length; n += 1) {
      const square = squares[n]!;
      const [x, y] = [square % width, Math.floor(square / width)];
      for (let ny = Math.max(0, y - 1); ny <= Math.min(height - 1, y + 1); ny += 1) {
        for (let nx = Math.max(0, x - 2); nx <= Math.min(width - 1, x + 2); nx += 1) {
          const next = ny * width + nx;
          if (seen[next] || !ink[next]) continue;
          seen[next] = 1;
          squares.push(next);
        }
      }
    }
    cells.push({ ...getBounds(squares, width), squares });
  }
  return cells;
}

function getBounds(squares: number[], width: number): BoundingBox {
  const box = { left: Number.POSITIVE_INFINITY, top: Number.POSITIVE_INFINITY, right: 0, bottom: 0 };
  for (const square of squares) {
    const [x, y] = [(square % width) * SQUARE_SIZE, Math.floor(square / width) * SQUARE_SIZE];
    box.left = Math.min(box.left, x);
    box.top = Math.min(box.top, y);
    box.right = Math.max(box.right, x + SQUARE_SIZE);
    box.bottom = Math.max(box.bottom, y + SQUARE_SIZE);
  }
  return box;
}

function mergeInto(cell: Cell, other: Cell): void {
  for (const square of other.squares) cell.squares.push(square);
  cell.left = Math.min(cell.left, other.left);
  cell.top = Math.min(cell.top, other.top);
  cell.right = Math.max(cell.right, other.right);
  cell.bottom = Math.max(cell.bottom, other.bottom);
}

/** Adds accents, dots and commas to the nearest word. Accents of a title can be as high as small text. */
function mergeAccents(pieces: Cell[], textHeight: number): Cell[] {
  const getHeight = ({ top, bottom }: BoundingBox) => bottom - top;
  const isShort = (piece: BoundingBox) => getHeight(piece) < textHeight * 0.45;
  const words = new Set(pieces.filter((piece) => !isShort(piece)));
  for (const piece of pieces.toSorted((a, b) => getHeight(a) - getHeight(b))) {
    if (piece.right - piece.left > textHeight) continue;
    const distance = (word: Cell) =>
      Math.max(
        word.top - piece.bottom,
        piece.top - word.bottom,
        word.left - piece.right,
        piece.left - word.right,
      );
    let nearest: Cell | null = null;
    for (const word of words) {
      if (word !== piece && distance(word) < (nearest ? distance(nearest) : textHeight * 0.5)) nearest = word;
    }
    if (!nearest) continue;
    const height = getHeight(nearest);
    // A piece that is several lines high is a ruled line or a frame. It has no accents.
    if (!isShort(piece) && (getHeight(piece) > height * 0.6 || height > textHeight * 3)) continue;
    mergeInto(nearest, piece);
    words.delete(piece);
  }
  return [...words];
}

/**
 * Merges words into one cell if the gap between them is about the usual word gap of this receipt. That gap differs,
 * because some receipt printers use a fixed-width font with wide gaps between letters.
 */
function mergeWords(words: Cell[], textHeight: number): Cell[] {
  const sorted = words.toSorted((a, b) => a.left - b.left);
  const neighbors = sorted.flatMap((word, n) => {
    const next = sorted.find((other, otherIndex) => {
      if (otherIndex <= n) return false;
      const overlap = Math.min(word.bottom, other.bottom) - Math.max(word.top, other.top);
      const smallerHeight = Math.min(word.bottom - word.top, other.bottom - other.top);
      return other.left >= word.right - SQUARE_SIZE && overlap > smallerHeight * 0.5;
    });
    return next ? [{ word, next, gap: next.left - word.right }] : [];
  });
  const usualGap = getUsualWordGap(neighbors.map(({ gap }) => gap).filter((gap) => gap < textHeight * 1.4));
  const cellOf = new Map(sorted.map((word) => [word, word]));
  for (const { word, next, gap } of neighbors) {
    const size = Math.max(textHeight, Math.min(word.bottom - word.top, next.bottom - next.top));
    const [cell, other] = [cellOf.get(word)!, cellOf.get(next)!];
    if (gap > usualGap + size * 0.5 || cell === other) continue;
    mergeInto(cell, other);
    for (const [otherWord, itsCell] of cellOf) if (itsCell === other) cellOf.set(otherWord, cell);
  }
  return [...new Set(cellOf.values())];
}

/** The usual gap between words. In a fixed-width font, letters have gaps too, so only the wider gaps are counted. */
function getUsualWordGap(gaps: number[]): number {
  const sorted = gaps.toSorted((a, b) => a - b);
  const narrow = sorted[Math.floor(sorted.length / 4)] ?? 0;
  const wide = sorted.filter((gap) => gap > 2 * narrow);
  // Few words have more than eight letters. So if less than one gap in eight is wide, the font has no gaps between
  // letters, and all gaps are between words.
  const wordGaps = wide.length > sorted.length / 8 ? wide : sorted;
  return wordGaps[Math.floor(wordGaps.length / 2)] ?? 0;
}

/**
 * Bar codes and stains contain more ink than text of the same height. The exception is a total in large, bold digits.
 */
function isPrintedText(cell: Cell, grid: Grid, textHeight: number): boolean {
  const [width, height] = [cell.right - cell.left, cell.bottom - cell.top];
  const darkPixels = cell.squares.reduce((sum, square) => sum + grid.ink[square]!, 0);
  return (
    darkPixels < width * height * 0.4 ||
    height < textHeight * 2 ||
    width < textHeight * 2 ||
    (height < textHeight * 4 && !hasUprightBars(cell, grid))
  );
}

/** True if the ink hardly changes from top to bottom, as in a bar code or a filled area. */
function hasUprightBars({ squares }: Cell, { width, ink }: Grid): boolean {
  let [total, difference] = [0, 0];
  for (const square of squares) {
    const below = ink[square + width] ?? 0;
    if (below === 0) continue;
    total += ink[square]! + below;
    difference += Math.abs(ink[square]! - below);
  }
  return difference < total * 0.04;
}

export interface CellColumn {
  page: GrayImage;
  /**
   * For each cell: where it starts in the column (`y`), and how to get from a position in the column to the position on
   * the page (add `dx` and `dy`).
   */
  positions: { y: number; dx: number; dy: number }[];
}

const MARGIN = 16;

/**
 * Copies the cells into one column, one below the other. Text recognition often fails on the wide gaps in the rows of a
 * receipt.
 */
export function stackCells(page: GrayImage, cells: Cell[], textHeight: number): CellColumn {
  const gridWidth = Math.ceil(page.width / SQUARE_SIZE);
  const gap = Math.round(textHeight * 0.7);
  const width = Math.max(...cells.map(({ left, right }) => right - left)) + 2 * MARGIN;
  const height = cells.reduce((sum, { top, bottom }) => sum + bottom - top + gap, gap);
  const data = new Uint8Array(width * height).fill(255);
  const positions: CellColumn['positions'] = [];
  let y = gap;
  for (const { left, top, bottom, squares } of cells) {
    const [dx, dy] = [left - MARGIN, top - y];
    positions.push({ y: y - gap / 2, dx, dy });
    for (const square of squares) {
      const [startX, startY] = [
        (square % gridWidth) * SQUARE_SIZE,
        Math.floor(square / gridWidth) * SQUARE_SIZE,
      ];
      // Also copies one pixel around each square, for the soft edges of the letters.
      for (
        let fromY = Math.max(startY - 1, 0);
        fromY < Math.min(startY + SQUARE_SIZE + 1, page.height);
        fromY += 1
      ) {
        for (
          let fromX = Math.max(startX - 1, 0);
          fromX < Math.min(startX + SQUARE_SIZE + 1, page.width);
          fromX += 1
        ) {
          data[(fromY - dy) * width + fromX - dx] = page.data[fromY * page.width + fromX]!;
        }
      }
    }
    y += bottom - top + gap;
  }
  return { page: { width, height, data }, positions };
}
