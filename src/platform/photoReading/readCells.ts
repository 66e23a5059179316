import type { Line, Word } from 'tesseract.js';
import type { RecognizedLine, RecognizedWord } from '../textReader';
import { type Cell, type CellColumn, findCells, stackCells } from './cells';
import { TEXT_HEIGHT } from './findPage';
import { amountPattern, fixLookalikes } from './fixLookalikes';
import type { GrayImage } from './grayImage';
import { RECOGNIZER_COUNT, recognizeColumns, recognizePhoto } from './recognizers';

/** Very short words are ignored if text recognition is less certain than this. */
const MIN_CHAR_CONFIDENCE = 0.3;

/** Reads the text on a page. */
export async function readCells(page: GrayImage, timeoutMs: number): Promise<RecognizedLine[]> {
  const cellColumns = distributeCells(findCells(page, TEXT_HEIGHT)).map((cells) =>
    stackCells(page, cells, TEXT_HEIGHT),
  );
  const recognizedRowsByColumn = await recognizeColumns(
    cellColumns.map((column) => column.page),
    timeoutMs,
  );
  return cellColumns.flatMap((column, n) =>
    recognizedRowsByColumn[n]!.flatMap((row) => toRecognizedLine(row, column)),
  );
}

/** Reads the text in a whole photo, not only on the paper. */
export async function readPicture(picture: GrayImage, timeoutMs: number): Promise<RecognizedLine[]> {
  const column = { page: picture, cellPositions: [{ y: 0, pageOffsetX: 0, pageOffsetY: 0 }] };
  return (await recognizePhoto(picture, timeoutMs)).flatMap((row) => toRecognizedLine(row, column));
}

/** Divides the cells into groups of about the same size, so that they can be read at the same time. */
function distributeCells(cells: Cell[]): Cell[][] {
  const getTotalWidth = (group: Cell[]) => group.reduce((sum, { left, right }) => sum + right - left, 0);
  const widthPerRecognizer = getTotalWidth(cells) / RECOGNIZER_COUNT;
  const cellGroups: Cell[][] = [];
  for (const cell of cells) {
    const cellGroup = cellGroups.at(-1);
    if (
      cellGroup &&
      (cellGroups.length === RECOGNIZER_COUNT || getTotalWidth(cellGroup) < widthPerRecognizer)
    )
      cellGroup.push(cell);
    else cellGroups.push([cell]);
  }
  return cellGroups;
}

function toRecognizedLine(row: Line, { cellPositions }: CellColumn): RecognizedLine[] {
  const middleY = (row.bbox.y0 + row.bbox.y1) / 2;
  const cellPosition = cellPositions.findLast(({ y }) => y <= middleY);
  const words = joinAmount(row.words.map(toRecognizedWord).filter(isText));
  if (!cellPosition || words.length === 0) return [];
  const { pageOffsetX, pageOffsetY } = cellPosition;
  const elements = words.map((word) => ({
    ...word,
    left: word.left + pageOffsetX,
    top: word.top + pageOffsetY,
    right: word.right + pageOffsetX,
    bottom: word.bottom + pageOffsetY,
  }));
  return [
    {
      text: words.map(({ text }) => text).join(' '),
      left: Math.min(...elements.map(({ left }) => left)),
      top: Math.min(...elements.map(({ top }) => top)),
      right: Math.max(...elements.map(({ right }) => right)),
      bottom: Math.max(...elements.map(({ bottom }) => bottom)),
      confidence: getLineConfidence(words),
      angle: 0,
      elements,
    },
  ];
}

/** Joins the two parts of an amount, such as "50," and "000". */
function joinAmount(words: RecognizedWord[]): RecognizedWord[] {
  const text = words.map((word) => word.text).join('');
  const [first, ...others] = words;
  if (!first || !/[.,]$/.test(first.text) || !amountPattern.test(text)) return words;
  const { right } = others.at(-1)!;
  const confidence = Math.min(...words.map((word) => word.confidence ?? 0));
  return [{ ...first, text, right, confidence }];
}

/** Returns how certain the text recognition is about a line, from 0 to 1. */
function getLineConfidence(words: RecognizedWord[]): number {
  const confidences = words.map(({ confidence = 0 }) => confidence);
  const averageConfidence = confidences.reduce((sum, confidence) => sum + confidence, 0) / confidences.length;
  return Math.min(averageConfidence, ...confidences.filter((_, n) => /\d/.test(words[n]!.text)));
}

const toRecognizedWord = ({ text, confidence, bbox }: Word): RecognizedWord => ({
  // Corrects amounts such as "68/000đ" to "68.000đ".
  text: fixLookalikes(text).replace(/^(\d{1,3})[/⁄](\d{3})(?!\d)/, '$1.$2'),
  left: bbox.x0,
  top: bbox.y0,
  right: bbox.x1,
  bottom: bbox.y1,
  confidence: /\d/.test(text) ? getNumberConfidence(text, confidence / 100) : confidence / 100,
});

/** Reduces the confidence of numbers, because text recognition often reads them wrong. */
const getNumberConfidence = (text: string, confidence: number) =>
  confidence ** 3 * (/[.,]\d(?!00)\d\d(?!\d)/.test(text) ? 0.85 : 1);

/** Returns false if the word is probably only a stain on the paper. */
function isText({ text, confidence = 0 }: RecognizedWord): boolean {
  const charCount = text.match(/[\p{L}\d]/gu)?.length ?? 0;
  return charCount > 2 || (charCount > 0 && confidence >= MIN_CHAR_CONFIDENCE) || /\p{L}:$/u.test(text);
}
