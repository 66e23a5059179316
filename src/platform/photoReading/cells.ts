/*
 * Finds where text stands on a gray page and copies it into one narrow column. The page is reduced
 * to a grid of ink counts, neighboring squares with ink become areas, and areas grow into words
 * and then cells, before dense shapes such as bar codes are dropped. Cells keep their square
 * indexes through every merge, because the final filter counts ink by them and the stacking copies
 * pixels by them. Stacking therefore needs the same page that the cells were found on.
 */
import type { BoundingBox } from '../textReader';
import { type GrayImage, INK_THRESHOLD } from './grayImage';

/** The page is divided into squares with this width and height in pixels. */
const SQUARE_SIZE = 4;
/** The maximum number of separate dark areas on a page. The rest is ignored. */
const MAX_DARK_AREAS = 1000;

/** A group of words that are close together, such as a name or a price. */
export interface Cell extends BoundingBox {
  /** The indexes of the squares that this cell covers. */
  squareIndexes: number[];
}

/** Finds the words on a page, and groups those that are close together. */
export function findCells(page: GrayImage, textHeight: number): Cell[] {
  const inkGrid = createInkGrid(page);
  // The largest areas come first, so the limit below drops the smallest specks.
  const darkAreas = findConnectedSquares(inkGrid).sort(
    (a, b) => b.squareIndexes.length - a.squareIndexes.length,
  );
  const words = mergeAccents(darkAreas.slice(0, MAX_DARK_AREAS), textHeight);
  return mergeWords(words, textHeight).filter((cell) => isPrintedText(cell, inkGrid, textHeight));
}

interface Grid {
  width: number;
  height: number;
  /**
   * One count per square, row by row. A count is at most 4 × 4 = 16, so a byte is enough.
   */
  darkPixelCounts: Uint8Array;
}

function createInkGrid({ width, height, data }: GrayImage): Grid {
  // Rounding up keeps the incomplete squares at the right and bottom edges.
  const gridSize = { width: Math.ceil(width / SQUARE_SIZE), height: Math.ceil(height / SQUARE_SIZE) };
  const darkPixelCounts = new Uint8Array(gridSize.width * gridSize.height);
  for (let y = 0; y < height; y += 1) {
    const rowStart = Math.floor(y / SQUARE_SIZE) * gridSize.width;
    for (let x = 0; x < width; x += 1) {
      if (data[y * width + x]! < INK_THRESHOLD) darkPixelCounts[rowStart + Math.floor(x / SQUARE_SIZE)]! += 1;
    }
  }
  return { ...gridSize, darkPixelCounts };
}

/** Groups neighboring squares that contain ink. */
function findConnectedSquares({ width, height, darkPixelCounts }: Grid): Cell[] {
  const cells: Cell[] = [];
  const visitedSquares = new Uint8Array(darkPixelCounts.length);
  for (let firstSquareIndex = 0; firstSquareIndex < darkPixelCounts.length; firstSquareIndex += 1) {
    if (visitedSquares[firstSquareIndex] || !darkPixelCounts[firstSquareIndex]) continue;
    visitedSquares[firstSquareIndex] = 1;
    const squareIndexes = [firstSquareIndex];
    // The list is also the queue: squares that are pushed inside the loop are visited later by the
    // same loop.
    for (let n = 0; n < squareIndexes.length; n += 1) {
      const squareIndex = squareIndexes[n]!;
      const [x, y] = [squareIndex % width, Math.floor(squareIndex / width)];
      for (let neighborY = Math.max(0, y - 1); neighborY <= Math.min(height - 1, y + 1); neighborY += 1) {
        // Looks two squares sideways but only one up or down. This bridges one blank square
        // between letters, while a blank row of squares still separates two lines of text.
        for (let neighborX = Math.max(0, x - 2); neighborX <= Math.min(width - 1, x + 2); neighborX += 1) {
          const neighborIndex = neighborY * width + neighborX;
          if (visitedSquares[neighborIndex] || !darkPixelCounts[neighborIndex]) continue;
          visitedSquares[neighborIndex] = 1;
          squareIndexes.push(neighborIndex);
        }
      }
    }
    cells.push({ ...getBounds(squareIndexes, width), squareIndexes });
  }
  return cells;
}

function getBounds(squares: number[], width: number): BoundingBox {
  const box = { left: Number.POSITIVE_INFINITY, top: Number.POSITIVE_INFINITY, right: 0, bottom: 0 };
  for (const squareIndex of squares) {
    const [x, y] = [(squareIndex % width) * SQUARE_SIZE, Math.floor(squareIndex / width) * SQUARE_SIZE];
    box.left = Math.min(box.left, x);
    box.top = Math.min(box.top, y);
    // Boxes end on whole squares, so right and bottom can lie up to 3 pixels outside the page.
    box.right = Math.max(box.right, x + SQUARE_SIZE);
    box.bottom = Math.max(box.bottom, y + SQUARE_SIZE);
  }
  return box;
}

/**
 * Changes the first cell in place and leaves the other as it was, so callers must drop the other
 * one themselves.
 */
function mergeCells(cell: Cell, other: Cell): void {
  for (const squareIndex of other.squareIndexes) cell.squareIndexes.push(squareIndex);
  cell.left = Math.min(cell.left, other.left);
  cell.top = Math.min(cell.top, other.top);
  cell.right = Math.max(cell.right, other.right);
  cell.bottom = Math.max(cell.bottom, other.bottom);
}

/** Joins accents, dots and commas with the nearest word. */
function mergeAccents(darkAreas: Cell[], textHeight: number): Cell[] {
  const getHeight = ({ top, bottom }: BoundingBox) => bottom - top;
  // With a text height of 32, areas lower than 14.4 pixels are not words. They are lost unless
  // they are joined to one below.
  const isShorterThanLetter = (darkArea: BoundingBox) => getHeight(darkArea) < textHeight * 0.45;
  const words = new Set(darkAreas.filter((darkArea) => !isShorterThanLetter(darkArea)));
  // Goes from the lowest area to the tallest, so small dots are joined before larger parts are
  // considered. Word boxes grow on the way, which affects the later distances.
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
    // Only large letters have large accents.
    if (
      !isShorterThanLetter(darkArea) &&
      (getHeight(darkArea) > wordHeight * 0.6 || wordHeight > textHeight * 3)
    )
      continue;
    mergeCells(nearestWord, darkArea);
    // The area now belongs to the other word. If it stayed in the set, its ink would appear in two
    // cells.
    words.delete(darkArea);
  }
  return [...words];
}

/** Joins words that are close together into one cell. */
function mergeWords(words: Cell[], textHeight: number): Cell[] {
  // Sorting by the left edge makes the first match below the nearest word to the right on the same
  // line.
  const sortedWords = words.toSorted((a, b) => a.left - b.left);
  const neighborPairs = sortedWords.flatMap((word, n) => {
    const nextWord = sortedWords.find((other, otherIndex) => {
      if (otherIndex <= n) return false;
      const verticalOverlap = Math.min(word.bottom, other.bottom) - Math.max(word.top, other.top);
      const smallerHeight = Math.min(word.bottom - word.top, other.bottom - other.top);
      // The next word may start up to one square before this one ends, and must share more than
      // half of the lower one's height. This keeps words from different lines apart.
      return other.left >= word.right - SQUARE_SIZE && verticalOverlap > smallerHeight * 0.5;
    });
    return nextWord ? [{ word, next: nextWord, gap: nextWord.left - word.right }] : [];
  });
  // Gaps of 1.4 text heights or more are left out, so that wide spaces between columns don't raise
  // the usual gap.
  const usualWordGap = getUsualWordGap(
    neighborPairs.map(({ gap }) => gap).filter((gap) => gap < textHeight * 1.4),
  );
  // Maps each word to the cell that it is in now. At first, each word is its own cell.
  const cellByWord = new Map(sortedWords.map((word) => [word, word]));
  for (const { word, next: nextWord, gap } of neighborPairs) {
    const letterHeight = Math.max(
      textHeight,
      Math.min(word.bottom - word.top, nextWord.bottom - nextWord.top),
    );
    const [cell, other] = [cellByWord.get(word)!, cellByWord.get(nextWord)!];
    if (gap > usualWordGap + letterHeight * 0.5 || cell === other) continue;
    mergeCells(cell, other);
    // All words of the absorbed cell must move, or a later pair would still extend a cell that is
    // no longer used.
    for (const [otherWord, itsCell] of cellByWord) if (itsCell === other) cellByWord.set(otherWord, cell);
  }
  return [...new Set(cellByWord.values())];
}

/** Returns the usual width of the gap between two words. */
function getUsualWordGap(gaps: number[]): number {
  const sortedGaps = gaps.toSorted((a, b) => a - b);
  // The lower quartile stands for the space between letters. With twelve gaps of 12 and two of 32
  // it is 12. The two gaps above 24 are more than 14 / 8 = 1.75, so only they count, and the
  // result is 32.
  const narrowGap = sortedGaps[Math.floor(sortedGaps.length / 4)] ?? 0;
  const wideGaps = sortedGaps.filter((gap) => gap > 2 * narrowGap);
  // Small gaps are ignored if they are probably between letters, not between words.
  const wordGaps = wideGaps.length > sortedGaps.length / 8 ? wideGaps : sortedGaps;
  return wordGaps[Math.floor(wordGaps.length / 2)] ?? 0;
}

/** Returns true for text, and false for bar codes and stains. */
function isPrintedText(cell: Cell, grid: Grid, textHeight: number): boolean {
  // Light areas, and those less than two text heights tall or wide, always pass. Dense areas up to
  // four text heights tall pass only without vertical bars, and taller dense ones never do.
  const [width, height] = [cell.right - cell.left, cell.bottom - cell.top];
  const darkPixelCount = cell.squareIndexes.reduce(
    (sum, squareIndex) => sum + grid.darkPixelCounts[squareIndex]!,
    0,
  );
  return (
    darkPixelCount < width * height * 0.4 ||
    height < textHeight * 2 ||
    width < textHeight * 2 ||
    (height < textHeight * 4 && !hasVerticalBars(cell, grid))
  );
}

/** True if the area looks the same from top to bottom, like a bar code. */
function hasVerticalBars({ squareIndexes }: Cell, { width, darkPixelCounts }: Grid): boolean {
  let [total, difference] = [0, 0];
  for (const squareIndex of squareIndexes) {
    // Adding the grid width leads to the square directly below. Under the last row there is none,
    // which counts as blank and is skipped, so the lower end of a bar makes no difference.
    const darkPixelCountBelow = darkPixelCounts[squareIndex + width] ?? 0;
    if (darkPixelCountBelow === 0) continue;
    total += darkPixelCounts[squareIndex]! + darkPixelCountBelow;
    difference += Math.abs(darkPixelCounts[squareIndex]! - darkPixelCountBelow);
  }
  return difference < total * 0.04;
}

export interface CellColumn {
  page: GrayImage;
  /** The position of each cell in the column, and its distance from the original position on the page. */
  cellPositions: { y: number; pageOffsetX: number; pageOffsetY: number }[];
}

/**
 * White pixels to the left and right of the widest cell.
 */
const CELL_MARGIN = 16;

/** Copies all cells into one column, because text recognition then works better. */
export function stackCells(page: GrayImage, cells: Cell[], textHeight: number): CellColumn {
  // Must equal the width of the ink grid, or the square indexes would point to other places on the
  // page.
  const gridWidth = Math.ceil(page.width / SQUARE_SIZE);
  const gapBetweenCells = Math.round(textHeight * 0.7);
  // Needs at least one cell, because Math.max without arguments returns -Infinity.
  const width = Math.max(...cells.map(({ left, right }) => right - left)) + 2 * CELL_MARGIN;
  const height = cells.reduce(
    (sum, { top, bottom }) => sum + bottom - top + gapBetweenCells,
    gapBetweenCells,
  );
  const data = new Uint8Array(width * height).fill(255);
  const cellPositions: CellColumn['cellPositions'] = [];
  let y = gapBetweenCells;
  for (const { left, top, bottom, squareIndexes } of cells) {
    // Adding an offset to a column position gives the page position. A cell at left 180 has the
    // offset 180 - 16 = 164, so column pixel 16 leads back to 180.
    const [pageOffsetX, pageOffsetY] = [left - CELL_MARGIN, top - y];
    // The position is the middle of the gap above the cell. With a text height of 32 the gap is
    // 22, so the first cell starts at 22 and its position is 11.
    cellPositions.push({ y: y - gapBetweenCells / 2, pageOffsetX, pageOffsetY });
    // Copies only the cell's own squares, not its whole box, so ink of another cell inside the box
    // stays out.
    for (const squareIndex of squareIndexes) {
      const [startX, startY] = [
        (squareIndex % gridWidth) * SQUARE_SIZE,
        Math.floor(squareIndex / gridWidth) * SQUARE_SIZE,
      ];
      // Copies each square and one pixel around it.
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
          data[(pixelY - pageOffsetY) * width + pixelX - pageOffsetX] =
            page.data[pixelY * page.width + pixelX]!;
        }
      }
    }
    y += bottom - top + gapBetweenCells;
  }
  return { page: { width, height, data }, cellPositions };
}
