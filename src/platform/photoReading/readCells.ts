import type { Line, Word } from 'tesseract.js';
import type { ReadLine, ReadWord } from '../textReader';
import { type Column, findCells, stackCells } from './cells';
import type { Grey } from './grey';
import { TEXT_HEIGHT } from './layFlat';
import { recognise } from './recogniser';

/** Below this a word is rather a stain or a crease. */
const LEAST_CONFIDENCE = 0.3;

/** Reads a flat page cell by cell, without what is no text. */
export async function readCells(page: Grey, budgetMs: number): Promise<ReadLine[]> {
  const cells = findCells(page, TEXT_HEIGHT);
  if (cells.length === 0) return [];
  const column = stackCells(page, cells, TEXT_HEIGHT);
  const rows = await recognise(column.page, budgetMs);
  return rows.flatMap((row) => readRow(row, column));
}

function readRow(row: Line, { places }: Column): ReadLine[] {
  const middle = (row.bbox.y0 + row.bbox.y1) / 2;
  const place = places.findLast(({ y }) => y <= middle);
  const words = row.words.map(readWord).filter(isText);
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

/** A name bears a misread accent; a misread digit makes an amount wrong. */
function confidenceIn(words: ReadWord[]): number {
  const known = words.map(({ confidence = 0 }) => confidence);
  const average = known.reduce((sum, confidence) => sum + confidence, 0) / known.length;
  return Math.min(average, ...known.filter((_, n) => /\d/.test(words[n]!.text)));
}

const readWord = ({ text, confidence, bbox }: Word): ReadWord => ({
  text,
  left: bbox.x0,
  top: bbox.y0,
  right: bbox.x1,
  bottom: bbox.y1,
  confidence: confidence / 100,
});

const isText = ({ text, confidence = 0 }: ReadWord): boolean =>
  /[\p{L}\d]/u.test(text) && confidence >= LEAST_CONFIDENCE;
