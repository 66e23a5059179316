import { centreOf, hasRows, isNumber, middleOf, type Rows, rowOverlap, smallerHeight } from './boxes';
import { hasLetter } from './letters';
import { looksLikeContactAmount, parseReceiptMoney, parseReceiptSummaryMoney } from './money';
import type { ReceiptOcrLine } from './receiptTypes';
import { receiptTotalRole, type TotalRole } from './totalRole';

// Where the amount of a total stands: on the label's row, just above or below it, or on the next line of text.

/** No label on paper has more numbers around it; comparing more of them only takes time. */
const MOST_CANDIDATES = 20;

const amountLike = /^\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?\s*$/i;
const amountLikeWithO = /^\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?[oO]\s*$/i;

export function isAmountLike(text: string): boolean {
  return amountLike.test(text);
}

/** The total to pay forgives a last letter o, any other total does not. */
export function readTotalAmount(text: string, role: TotalRole): number | null {
  return role >= 2 ? parseReceiptSummaryMoney(text) : parseReceiptMoney(text);
}

function isAmountFor(text: string, role: TotalRole): boolean {
  return (
    (isAmountLike(text) || (role >= 2 && amountLikeWithO.test(text))) &&
    !looksLikeContactAmount(text) &&
    readTotalAmount(text, role) !== null
  );
}

type Label = ReceiptOcrLine & Rows & { right: number };
type StartingLine = ReceiptOcrLine & Rows & { left: number };

const isLabel = (line: ReceiptOcrLine): line is Label => hasRows(line) && isNumber(line.right);
const hasStart = (line: ReceiptOcrLine): line is StartingLine => hasRows(line) && isNumber(line.left);
const leftEdge = (label: Label) => (isNumber(label.left) ? label.left : label.right);

/** Amounts on the label's own row, to its right. */
export function spatialTotalCandidates(label: ReceiptOcrLine, lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const role = receiptTotalRole(label.text);
  return amountsBeside(label, lines, (text) => isAmountFor(text, role));
}

/** The same for any label: a discount may have its minus. */
export function rowAmounts(label: ReceiptOcrLine, lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  return amountsBeside(label, lines, (text) => isAmountFor(text.replace(/^\s*[-–−]\s*/, ''), 1));
}

function amountsBeside(
  label: ReceiptOcrLine,
  lines: ReceiptOcrLine[],
  isAmount: (text: string) => boolean,
): ReceiptOcrLine[] {
  if (!isLabel(label)) return [];
  const amounts = lines.filter(
    (line): line is StartingLine =>
      line !== label &&
      hasStart(line) &&
      line.left >= label.right &&
      rowOverlap(line, label) >= 0.2 * smallerHeight(line, label) &&
      isAmount(line.text.replace(/^\s*[dđ₫](?=\d)/i, '')),
  );
  if (amounts.length < 2 || amounts.length > MOST_CANDIDATES) return amounts;
  const own = amounts.filter((amount) => !belongsToCloserLabel(amount, label, lines));
  return own.length > 0 ? own : amounts;
}

/** Two summary rows can overlap on a tilted photo: the amount then goes with the text closest to its row. */
function belongsToCloserLabel(amount: StartingLine, label: Label, lines: ReceiptOcrLine[]): boolean {
  const angle = isNumber(label.angle) && Math.abs(label.angle) <= 15 ? label.angle : 0;
  const shift =
    angle !== 0 && isNumber(amount.right)
      ? (centreOf({ left: amount.left, right: amount.right }) -
          centreOf({ left: leftEdge(label), right: label.right })) *
        Math.tan((angle * Math.PI) / 180)
      : 0;
  const distance = (line: Rows) => Math.abs(middleOf(line) + shift - middleOf(amount));
  return lines.some(
    (line) =>
      line !== label &&
      line !== amount &&
      isLabel(line) &&
      line.right <= amount.left &&
      distance(line) + 1 < distance(label) &&
      hasLetter(line.text),
  );
}

/** Amounts just above or below a label of the total to pay, in the value column. Two of them: undecided. */
export function nearbyPayableTotalCandidates(
  label: ReceiptOcrLine,
  lines: ReceiptOcrLine[],
): ReceiptOcrLine[] {
  if (!isLabel(label) || receiptTotalRole(label.text) < 2) return [];
  const others = lines.filter(
    (line): line is StartingLine => line !== label && hasStart(line) && line.left >= label.right,
  );
  const reads = (line: ReceiptOcrLine) => parseReceiptSummaryMoney(line.text) !== null;
  // An unreadable number on the label's own row is its amount: no neighbour may stand in for it.
  if (others.some((line) => rowOverlap(line, label) > 0 && /\d/.test(line.text) && !reads(line))) return [];

  const near = others
    .map((line) => ({ line, gap: gapBetween(line, label) }))
    .filter(
      ({ line, gap }) =>
        gap >= 0 &&
        gap <= 1.5 * smallerHeight(line, label) &&
        reads(line) &&
        !looksLikeContactAmount(line.text),
    )
    .sort((a, b) => a.gap - b.gap)
    .slice(0, MOST_CANDIDATES)
    .filter(({ line }) => !hasOwnLabel(line, label, lines));
  const [first, second] = near;
  if (!first) return [];
  const isTie = second && second.gap - first.gap <= 0.2 * smallerHeight(first.line, label);
  return isTie ? [first.line, second.line] : [first.line];
}

/** Free height between two lines, below 0 when their rows overlap. */
function gapBetween(a: Rows, b: Rows): number {
  return -rowOverlap(a, b);
}

/** Another text on the amount's own row claims it. */
export function hasOwnLabel(
  amount: ReceiptOcrLine & Rows,
  label: ReceiptOcrLine,
  lines: ReceiptOcrLine[],
): boolean {
  return lines.some(
    (line) =>
      line !== label &&
      line !== amount &&
      hasRows(line) &&
      isNumber(line.right) &&
      isNumber(amount.left) &&
      line.right <= amount.left &&
      rowOverlap(line, amount) > 0.5 * smallerHeight(line, amount) &&
      hasLetter(line.text),
  );
}

/** The neighbouring line when it holds the label's amount; `above` says that it comes before the label. */
export function adjacentTotalCandidate(
  label: ReceiptOcrLine,
  line: ReceiptOcrLine | undefined,
  above = false,
): ReceiptOcrLine | null {
  if (!line || !isAmountFor(line.text, receiptTotalRole(label.text))) return null;
  const edges = [label.top, label.bottom, line.top, line.bottom];
  // Text without places: the order of the lines is all there is.
  if (edges.every((edge) => edge === undefined)) return line;
  if (!hasRows(label) || !hasRows(line)) return null;
  // Below the title of a column stands the first cell of a row, perhaps a weight.
  if (isNumber(label.left) && isNumber(line.right) && line.right < label.left) return null;
  const height = smallerHeight(label, line);
  const gap = above ? label.top - line.bottom : line.top - label.bottom;
  return gap >= -0.2 * height && gap <= 1.5 * height ? line : null;
}
