import type { Line, Word } from 'tesseract.js';
import type { RecognizedLine, RecognizedWord } from '../textReader';
import { type Cell, type CellColumn, findCells, stackCells } from './cells';
import { TEXT_HEIGHT } from './findPage';
import { amountPattern, fixLookalikes } from './fixLookalikes';
import type { GrayImage } from './grayImage';
import { RECOGNIZER_COUNT, recognizeColumns, recognizePhoto } from './recognizers';

/** Words of one or two characters with a lower confidence are ignored, because they are probably stains. */
const MIN_CHAR_CONFIDENCE = 0.3;

/** Reads a scanned page. First divides it into cells, such as a name or a price. */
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

/** Reads a whole photo, including everything around the paper. */
export async function readPicture(picture: GrayImage, timeoutMs: number): Promise<RecognizedLine[]> {
  const column = { page: picture, cellPositions: [{ y: 0, pageOffsetX: 0, pageOffsetY: 0 }] };
  return (await recognizePhoto(picture, timeoutMs)).flatMap((row) => toRecognizedLine(row, column));
}

/** Divides the cells into one group per recognizer. All groups have about the same total width. */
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

/** Joins an amount that was read as two words, such as "50," and "000". */
function joinAmount(words: RecognizedWord[]): RecognizedWord[] {
  const text = words.map((word) => word.text).join('');
  const [first, ...others] = words;
  if (!first || !/[.,]$/.test(first.text) || !amountPattern.test(text)) return words;
  const { right } = others.at(-1)!;
  const confidence = Math.min(...words.map((word) => word.confidence ?? 0));
  return [{ ...first, text, right, confidence }];
}

/** Returns the average confidence of the words, or that of the least certain number if it is lower. */
function getLineConfidence(words: RecognizedWord[]): number {
  const confidences = words.map(({ confidence = 0 }) => confidence);
  const averageConfidence = confidences.reduce((sum, confidence) => sum + confidence, 0) / confidences.length;
  return Math.min(averageConfidence, ...confidences.filter((_, n) => /\d/.test(words[n]!.text)));
}

const toRecognizedWord = ({ text, confidence, bbox }: Word): RecognizedWord => ({
  // Corrects "68/000đ" to "68.000đ". Dates don't change, because they have no group of three digits.
  text: fixLookalikes(text).replace(/^(\d{1,3})[/⁄](\d{3})(?!\d)/, '$1.$2'),
  left: bbox.x0,
  top: bbox.y0,
  right: bbox.x1,
  bottom: bbox.y1,
  confidence: /\d/.test(text) ? getNumberConfidence(text, confidence / 100) : confidence / 100,
});

/**
 * Reduces the confidence, because text recognition overestimates it for digits. Most prices in VND end in 00, so others
 * get an even lower value.
 */
const getNumberConfidence = (text: string, confidence: number) =>
  confidence ** 3 * (/[.,]\d(?!00)\d\d(?!\d)/.test(text) ? 0.85 : 1);

/**
 * Returns false for short, uncertain words, which are probably stains. Labels that end in a colon always count as text.
 */
function isText({ text, confidence = 0 }: RecognizedWord): boolean {
  const charCount = text.match(/[\p{L}\d]/gu)?.length ?? 0;
  return charCount > 2 || (charCount > 0 && confidence >= MIN_CHAR_CONFIDENCE) || /\p{L}:$/u.test(text);
}
