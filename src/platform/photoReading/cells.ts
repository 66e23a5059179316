import type { ReadBox } from '../textReader';
import { type Grey, INK } from './grayImage';

/** Ink is looked for in squares of this many pixels. */
const SQUARE = 4;
/** A receipt has some hundred words with their accents; beyond this come the specks of gravel or cloth. */
const MOST_PIECES = 1000;

export interface Cell extends ReadBox {
  /** The squares that belong to it, by their number in the page's grid. */
  squares: number[];
}

/** The pieces of print that stand close together: a name, a price, a title. Rules, bar codes and specks are none. */
export function findCells(page: Grey, textHeight: number): Cell[] {
  const grid = inkGrid(page);
  const pieces = connected(grid).sort((a, b) => b.squares.length - a.squares.length);
  const words = joinAccents(pieces.slice(0, MOST_PIECES), textHeight);
  return joinWords(words, textHeight).filter((cell) => isPrint(cell, grid, textHeight));
}

interface Grid {
  width: number;
  height: number;
  /** Dark pixels in each square. */
  ink: Uint8Array;
}

function inkGrid({ width, height, data }: Grey): Grid {
  const grid = { width: Math.ceil(width / SQUARE), height: Math.ceil(height / SQUARE) };
  const ink = new Uint8Array(grid.width * grid.height);
  for (let y = 0; y < height; y += 1) {
    const row = Math.floor(y / SQUARE) * grid.width;
    for (let x = 0; x < width; x += 1) {
      if (data[y * width + x]! < INK) ink[row + Math.floor(x / SQUARE)]! += 1;
    }
  }
  return { ...grid, ink };
}

/** Inked squares that touch, or that a single blank one parts in their row. */
function connected({ width, height, ink }: Grid): Cell[] {
  const cells: Cell[] = [];
  const seen = new Uint8Array(ink.length);
  for (let first = 0; first < ink.length; first += 1) {
    if (seen[first] || !ink[first]) continue;
    seen[first] = 1;
    const squares = [first];
    for (let n = 0; n < squares.length; n += 1) {
      const at = squares[n]!;
      const [x, y] = [at % width, Math.floor(at / width)];
      for (let ny = Math.max(0, y - 1); ny <= Math.min(height - 1, y + 1); ny += 1) {
        for (let nx = Math.max(0, x - 2); nx <= Math.min(width - 1, x + 2); nx += 1) {
          const next = ny * width + nx;
          if (seen[next] || !ink[next]) continue;
          seen[next] = 1;
          squares.push(next);
        }
      }
    }
    cells.push({ ...bounds(squares, width), squares });
  }
  return cells;
}

function bounds(squares: number[], width: number): ReadBox {
  const box = { left: Number.POSITIVE_INFINITY, top: Number.POSITIVE_INFINITY, right: 0, bottom: 0 };
  for (const at of squares) {
    const [x, y] = [(at % width) * SQUARE, Math.floor(at / width) * SQUARE];
    box.left = Math.min(box.left, x);
    box.top = Math.min(box.top, y);
    box.right = Math.max(box.right, x + SQUARE);
    box.bottom = Math.max(box.bottom, y + SQUARE);
  }
  return box;
}

function join(cell: Cell, other: Cell): void {
  for (const square of other.squares) cell.squares.push(square);
  cell.left = Math.min(cell.left, other.left);
  cell.top = Math.min(cell.top, other.top);
  cell.right = Math.max(cell.right, other.right);
  cell.bottom = Math.max(cell.bottom, other.bottom);
}

/** Accents, dots and commas may float free of their letters; those of a title are as high as small print. */
function joinAccents(pieces: Cell[], textHeight: number): Cell[] {
  const heightOf = ({ top, bottom }: ReadBox) => bottom - top;
  const isLow = (piece: ReadBox) => heightOf(piece) < textHeight * 0.45;
  const words = new Set(pieces.filter((piece) => !isLow(piece)));
  for (const mark of pieces.toSorted((a, b) => heightOf(a) - heightOf(b))) {
    if (mark.right - mark.left > textHeight) continue;
    const distance = (word: Cell) =>
      Math.max(
        word.top - mark.bottom,
        mark.top - word.bottom,
        word.left - mark.right,
        mark.left - word.right,
      );
    let nearest: Cell | null = null;
    for (const word of words) {
      if (word !== mark && distance(word) < (nearest ? distance(nearest) : textHeight * 0.5)) nearest = word;
    }
    if (!nearest) continue;
    const height = heightOf(nearest);
    // What reaches over several lines is a rule, and carries no accents.
    if (!isLow(mark) && (heightOf(mark) > height * 0.6 || height > textHeight * 3)) continue;
    join(nearest, mark);
    words.delete(mark);
  }
  return [...words];
}

/** Words of one cell stand no wider apart than words do on this receipt: a till's letters all have the same width. */
function joinWords(words: Cell[], textHeight: number): Cell[] {
  const sorted = words.toSorted((a, b) => a.left - b.left);
  const neighbours = sorted.flatMap((word, n) => {
    const next = sorted.find((other, later) => {
      if (later <= n) return false;
      const overlap = Math.min(word.bottom, other.bottom) - Math.max(word.top, other.top);
      const lower = Math.min(word.bottom - word.top, other.bottom - other.top);
      return other.left >= word.right - SQUARE && overlap > lower * 0.5;
    });
    return next ? [{ word, next, gap: next.left - word.right }] : [];
  });
  const usual = usualBlank(neighbours.map(({ gap }) => gap).filter((gap) => gap < textHeight * 1.4));
  const cellOf = new Map(sorted.map((word) => [word, word]));
  for (const { word, next, gap } of neighbours) {
    const size = Math.max(textHeight, Math.min(word.bottom - word.top, next.bottom - next.top));
    const [cell, other] = [cellOf.get(word)!, cellOf.get(next)!];
    if (gap > usual + size * 0.5 || cell === other) continue;
    join(cell, other);
    for (const [joined, of] of cellOf) if (of === other) cellOf.set(joined, cell);
  }
  return [...new Set(cellOf.values())];
}

/** How far words stand apart. Where a till's letters do so too, only the wider gaps tell. */
function usualBlank(gaps: number[]): number {
  const sorted = gaps.toSorted((a, b) => a - b);
  const narrow = sorted[Math.floor(sorted.length / 4)] ?? 0;
  const wide = sorted.filter((gap) => gap > 2 * narrow);
  // Few words have more than eight letters.
  const blanks = wide.length > sorted.length / 8 ? wide : sorted;
  return blanks[Math.floor(blanks.length / 2)] ?? 0;
}

/** Bar codes and stains are darker than any text of their height, but for a total in large, bold digits. */
function isPrint(cell: Cell, grid: Grid, textHeight: number): boolean {
  const [width, height] = [cell.right - cell.left, cell.bottom - cell.top];
  const dark = cell.squares.reduce((sum, at) => sum + grid.ink[at]!, 0);
  return (
    dark < width * height * 0.4 ||
    height < textHeight * 2 ||
    width < textHeight * 2 ||
    (height < textHeight * 4 && !isUpright(cell, grid))
  );
}

/** The same from its top to its bottom, as only bars and filled areas are. */
function isUpright({ squares }: Cell, { width, ink }: Grid): boolean {
  let [all, changed] = [0, 0];
  for (const at of squares) {
    const below = ink[at + width] ?? 0;
    if (below === 0) continue;
    all += ink[at]! + below;
    changed += Math.abs(ink[at]! - below);
  }
  return changed < all * 0.04;
}

export interface Column {
  page: Grey;
  /** Where each cell begins in the column, and how far it has moved there from. */
  places: { y: number; dx: number; dy: number }[];
}

const MARGIN = 16;

/** Sets the cells below each other. Recognisers lose their way in the wide gaps of a receipt's rows. */
export function stackCells(page: Grey, cells: Cell[], textHeight: number): Column {
  const gridWidth = Math.ceil(page.width / SQUARE);
  const gap = Math.round(textHeight * 0.7);
  const width = Math.max(...cells.map(({ left, right }) => right - left)) + 2 * MARGIN;
  const height = cells.reduce((sum, { top, bottom }) => sum + bottom - top + gap, gap);
  const data = new Uint8Array(width * height).fill(255);
  const places: Column['places'] = [];
  let y = gap;
  for (const { left, top, bottom, squares } of cells) {
    const [dx, dy] = [left - MARGIN, top - y];
    places.push({ y: y - gap / 2, dx, dy });
    for (const square of squares) {
      const [x0, y0] = [(square % gridWidth) * SQUARE, Math.floor(square / gridWidth) * SQUARE];
      // One pixel around, for the soft edges of the letters.
      for (let fromY = Math.max(y0 - 1, 0); fromY < Math.min(y0 + SQUARE + 1, page.height); fromY += 1) {
        for (let fromX = Math.max(x0 - 1, 0); fromX < Math.min(x0 + SQUARE + 1, page.width); fromX += 1) {
          data[(fromY - dy) * width + fromX - dx] = page.data[fromY * page.width + fromX]!;
        }
      }
    }
    y += bottom - top + gap;
  }
  return { page: { width, height, data }, places };
}
