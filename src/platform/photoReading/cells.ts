import type { BoundingBox } from '../textReader';
import { type GrayImage, INK_THRESHOLD } from './grayImage';

/** The width and height of a grid square in pixels. The page is searched square by square, because that is faster. */
const SQUARE_SIZE = 4;
/**
 * The maximum number of separate dark areas on a page. Further ones are probably noise, such as the pattern of cloth.
 */
const MAX_DARK_AREAS = 1000;

/** A group of words that are close together, such as a name or a price. */
export interface Cell extends BoundingBox {
  /** The indexes of the grid squares that belong to this cell. */
  squares: number[];
}

/**
 * Finds groups of words that are close together, such as a name, a price or a title. Ignores ruled lines, bar codes and
 * specks.
 */
export function findCells(page: GrayImage, textHeight: number): Cell[] {
  const grid = createInkGrid(page);
  const darkAreas = findConnectedSquares(grid).sort((a, b) => b.squares.length - a.squares.length);
  const words = mergeAccents(darkAreas.slice(0, MAX_DARK_AREAS), textHeight);
  return mergeWords(words, textHeight).filter((cell) => isPrintedText(cell, grid, textHeight));
}

interface Grid {
  width: number;
  height: number;
  darkPixelCounts: Uint8Array;
}

function createInkGrid({ width, height, data }: GrayImage): Grid {
  const grid = { width: Math.ceil(width / SQUARE_SIZE), height: Math.ceil(height / SQUARE_SIZE) };
  const darkPixelCounts = new Uint8Array(grid.width * grid.height);
  for (let y = 0; y < height; y += 1) {
    const rowStart = Math.floor(y / SQUARE_SIZE) * grid.width;
    for (let x = 0; x < width; x += 1) {
      if (data[y * width + x]! < INK_THRESHOLD) darkPixelCounts[rowStart + Math.floor(x / SQUARE_SIZE)]! += 1;
    }
  }
  return { ...grid, darkPixelCounts };
}

/** Groups neighboring squares that contain ink. Within a row, one empty square between them is allowed. */
function findConnectedSquares({ width, height, darkPixelCounts }: Grid): Cell[] {
  const cells: Cell[] = [];
  const isVisited = new Uint8Array(darkPixelCounts.length);
  for (let firstSquare = 0; firstSquare < darkPixelCounts.length; firstSquare += 1) {
    if (isVisited[firstSquare] || !darkPixelCounts[firstSquare]) continue;
    isVisited[firstSquare] = 1;
    const squares = [firstSquare];
    for (let n = 0; n < squares.length; n += 1) {
      const square = squares[n]!;
      const [x, y] = [square % width, Math.floor(square / width)];
      for (let neighborY = Math.max(0, y - 1); neighborY <= Math.min(height - 1, y + 1); neighborY += 1) {
        for (let neighborX = Math.max(0, x - 2); neighborX <= Math.min(width - 1, x + 2); neighborX += 1) {
          const neighbor = neighborY * width + neighborX;
          if (isVisited[neighbor] || !darkPixelCounts[neighbor]) continue;
          isVisited[neighbor] = 1;
          squares.push(neighbor);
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

/** Adds accents, dots and commas to the nearest word. */
function mergeAccents(darkAreas: Cell[], textHeight: number): Cell[] {
  const getHeight = ({ top, bottom }: BoundingBox) => bottom - top;
  const isShort = (darkArea: BoundingBox) => getHeight(darkArea) < textHeight * 0.45;
  const words = new Set(darkAreas.filter((darkArea) => !isShort(darkArea)));
  for (const darkArea of darkAreas.toSorted((a, b) => getHeight(a) - getHeight(b))) {
    if (darkArea.right - darkArea.left > textHeight) continue;
    const getDistance = (word: Cell) =>
      Math.max(
        word.top - darkArea.bottom,
        darkArea.top - word.bottom,
        word.left - darkArea.right,
        darkArea.left - word.right,
      );
    let nearestWord: Cell | null = null;
    for (const word of words) {
      if (
        word !== darkArea &&
        getDistance(word) < (nearestWord ? getDistance(nearestWord) : textHeight * 0.5)
      )
        nearestWord = word;
    }
    if (!nearestWord) continue;
    const wordHeight = getHeight(nearestWord);
    // Larger pieces can be accents only if the letters of the word are large too, as in a title.
    if (!isShort(darkArea) && (getHeight(darkArea) > wordHeight * 0.6 || wordHeight > textHeight * 3))
      continue;
    mergeInto(nearestWord, darkArea);
    words.delete(darkArea);
  }
  return [...words];
}

/** Merges words into one cell if the gap between them isn't wider than usual on this receipt. */
function mergeWords(words: Cell[], textHeight: number): Cell[] {
  const sortedWords = words.toSorted((a, b) => a.left - b.left);
  const neighborPairs = sortedWords.flatMap((word, n) => {
    const next = sortedWords.find((other, otherIndex) => {
      if (otherIndex <= n) return false;
      const overlap = Math.min(word.bottom, other.bottom) - Math.max(word.top, other.top);
      const smallerHeight = Math.min(word.bottom - word.top, other.bottom - other.top);
      return other.left >= word.right - SQUARE_SIZE && overlap > smallerHeight * 0.5;
    });
    return next ? [{ word, next, gap: next.left - word.right }] : [];
  });
  const usualGap = getUsualWordGap(
    neighborPairs.map(({ gap }) => gap).filter((gap) => gap < textHeight * 1.4),
  );
  const cellByWord = new Map(sortedWords.map((word) => [word, word]));
  for (const { word, next, gap } of neighborPairs) {
    const letterHeight = Math.max(textHeight, Math.min(word.bottom - word.top, next.bottom - next.top));
    const [cell, other] = [cellByWord.get(word)!, cellByWord.get(next)!];
    if (gap > usualGap + letterHeight * 0.5 || cell === other) continue;
    mergeInto(cell, other);
    for (const [otherWord, itsCell] of cellByWord) if (itsCell === other) cellByWord.set(otherWord, cell);
  }
  return [...new Set(cellByWord.values())];
}

/** Returns the usual gap between words. Gaps between the letters of a fixed-width font are ignored. */
function getUsualWordGap(gaps: number[]): number {
  const sortedGaps = gaps.toSorted((a, b) => a - b);
  const narrowGap = sortedGaps[Math.floor(sortedGaps.length / 4)] ?? 0;
  const wideGaps = sortedGaps.filter((gap) => gap > 2 * narrowGap);
  // If few gaps are wide, the font has no gaps between letters. Then all gaps are between words.
  const wordGaps = wideGaps.length > sortedGaps.length / 8 ? wideGaps : sortedGaps;
  return wordGaps[Math.floor(wordGaps.length / 2)] ?? 0;
}

/** Returns false for bar codes and stains, which contain more ink than text. */
function isPrintedText(cell: Cell, grid: Grid, textHeight: number): boolean {
  const [width, height] = [cell.right - cell.left, cell.bottom - cell.top];
  const darkPixels = cell.squares.reduce((sum, square) => sum + grid.darkPixelCounts[square]!, 0);
  return (
    darkPixels < width * height * 0.4 ||
    height < textHeight * 2 ||
    width < textHeight * 2 ||
    (height < textHeight * 4 && !hasUprightBars(cell, grid))
  );
}

/** True if the ink hardly changes from top to bottom, as in a bar code or a filled area. */
function hasUprightBars({ squares }: Cell, { width, darkPixelCounts }: Grid): boolean {
  let [total, difference] = [0, 0];
  for (const square of squares) {
    const inkBelow = darkPixelCounts[square + width] ?? 0;
    if (inkBelow === 0) continue;
    total += darkPixelCounts[square]! + inkBelow;
    difference += Math.abs(darkPixelCounts[square]! - inkBelow);
  }
  return difference < total * 0.04;
}

export interface CellColumn {
  page: GrayImage;
  /** Where each cell starts in the column (`y`), and how far it is from there to its place on the page. */
  positions: { y: number; offsetX: number; offsetY: number }[];
}

const MARGIN = 16;

/** Copies the cells into one column, because text recognition often fails on rows with wide gaps. */
export function stackCells(page: GrayImage, cells: Cell[], textHeight: number): CellColumn {
  const gridWidth = Math.ceil(page.width / SQUARE_SIZE);
  const gap = Math.round(textHeight * 0.7);
  const width = Math.max(...cells.map(({ left, right }) => right - left)) + 2 * MARGIN;
  const height = cells.reduce((sum, { top, bottom }) => sum + bottom - top + gap, gap);
  const data = new Uint8Array(width * height).fill(255);
  const positions: CellColumn['positions'] = [];
  let y = gap;
  for (const { left, top, bottom, squares } of cells) {
    const [offsetX, offsetY] = [left - MARGIN, top - y];
    positions.push({ y: y - gap / 2, offsetX, offsetY });
    for (const square of squares) {
      const [startX, startY] = [
        (square % gridWidth) * SQUARE_SIZE,
        Math.floor(square / gridWidth) * SQUARE_SIZE,
      ];
      // Also copies one pixel around each square, for the soft edges of the letters.
      for (
        let pixelY = Math.max(startY - 1, 0);
        pixelY < Math.min(startY + SQUARE_SIZE + 1, page.height);
        pixelY += 1
      ) {
        for (
          let pixelX = Math.max(startX - 1, 0);
          pixelX < Math.min(startX + SQUARE_SIZE + 1, page.width);
          pixelX += 1
        ) {
          data[(pixelY - offsetY) * width + pixelX - offsetX] = page.data[pixelY * page.width + pixelX]!;
        }
      }
    }
    y += bottom - top + gap;
  }
  return { page: { width, height, data }, positions };
}
