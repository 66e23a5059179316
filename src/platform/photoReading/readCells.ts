import type { Line, Word } from 'tesseract.js';
import type { ReadLine, ReadWord } from '../textReader';
import { type Cell, type Column, findCells, stackCells } from './cells';
import { TEXT_HEIGHT } from './findPage';
import { amountShape, withoutLookalikes } from './fixLookalikes';
import type { Grey } from './grayImage';
import { RECOGNISERS, recognise, recogniseAnywhere } from './recognizers';

/** Below this a mark is rather a stain or a crease. */
const SURE_MARK = 0.3;

/** Reads a flat page cell by cell, without what is no text. */
export async function readCells(page: Grey, budgetMs: number): Promise<ReadLine[]> {
  const columns = shares(findCells(page, TEXT_HEIGHT)).map((cells) => stackCells(page, cells, TEXT_HEIGHT));
  const rows = await recognise(
    columns.map((column) => column.page),
    budgetMs,
  );
  return columns.flatMap((column, n) => rows[n]!.flatMap((row) => readRow(row, column)));
}

/** Reads a picture with whatever lies around the paper. */
export async function readPicture(picture: Grey, budgetMs: number): Promise<ReadLine[]> {
  const column = { page: picture, places: [{ y: 0, dx: 0, dy: 0 }] };
  return (await recogniseAnywhere(picture, budgetMs)).flatMap((row) => readRow(row, column));
}

/** The cells for each recogniser; long ones take it longer. */
function shares(cells: Cell[]): Cell[][] {
  const widthOf = (some: Cell[]) => some.reduce((sum, { left, right }) => sum + right - left, 0);
  const each = widthOf(cells) / RECOGNISERS;
  const parts: Cell[][] = [];
  for (const cell of cells) {
    const part = parts.at(-1);
    if (part && (parts.length === RECOGNISERS || widthOf(part) < each)) part.push(cell);
    else parts.push([cell]);
  }
  return parts;
}

function readRow(row: Line, { places }: Column): ReadLine[] {
  const middle = (row.bbox.y0 + row.bbox.y1) / 2;
  const place = places.findLast(({ y }) => y <= middle);
  const words = wholeAmount(row.words.map(readWord).filter(isText));
  if (!place || words.length === 0) return [];
  const { dx, dy } = place;
  const elements = words.map((word) => ({
    ...word,
    left: word.left + dx,
    top: word.top + dy,
    right: word.right + dx,
    bottom: word.bottom + dy,
  }));
  return [
    {
      text: words.map(({ text }) => text).join(' '),
      left: Math.min(...elements.map(({ left }) => left)),
      top: Math.min(...elements.map(({ top }) => top)),
      right: Math.max(...elements.map(({ right }) => right)),
      bottom: Math.max(...elements.map(({ bottom }) => bottom)),
      confidence: confidenceIn(words),
      angle: 0,
      elements,
    },
  ];
}

/** A typewriter's "50," and "000" stand far apart, and are one amount all the same. */
function wholeAmount(words: ReadWord[]): ReadWord[] {
  const text = words.map((word) => word.text).join('');
  const [first, ...others] = words;
  if (!first || !/[.,]$/.test(first.text) || !amountShape.test(text)) return words;
  const { right } = others.at(-1)!;
  const confidence = Math.min(...words.map((word) => word.confidence ?? 0));
  return [{ ...first, text, right, confidence }];
}

/** A name bears a misread accent; a misread digit makes an amount wrong. */
function confidenceIn(words: ReadWord[]): number {
  const known = words.map(({ confidence = 0 }) => confidence);
  const average = known.reduce((sum, confidence) => sum + confidence, 0) / known.length;
  return Math.min(average, ...known.filter((_, n) => /\d/.test(words[n]!.text)));
}

const readWord = ({ text, confidence, bbox }: Word): ReadWord => ({
  // 68.000đ is often read as 68/000đ. Dates have no group of three digits.
  text: withoutLookalikes(text).replace(/^(\d{1,3})[/⁄](\d{3})(?!\d)/, '$1.$2'),
  left: bbox.x0,
  top: bbox.y0,
  right: bbox.x1,
  bottom: bbox.y1,
  confidence: /\d/.test(text) ? sureOfNumber(text, confidence / 100) : confidence / 100,
});

/**
 * The recogniser thinks too well of its digits: at 0.8 every third number is wrong, at 0.95 hardly any. And amounts of
 * dong end in hundreds, but for a few: those must be read all the better.
 */
const sureOfNumber = (text: string, confidence: number) =>
  confidence ** 3 * (/[.,]\d(?!00)\d\d(?!\d)/.test(text) ? 0.85 : 1);

/** A word may be read badly and still say something; a letter or two are then nothing, unless they are a label. */
function isText({ text, confidence = 0 }: ReadWord): boolean {
  const signs = text.match(/[\p{L}\d]/gu)?.length ?? 0;
  return signs > 2 || (signs > 0 && confidence >= SURE_MARK) || /\p{L}:$/u.test(text);
}
