import {
  getCenterX,
  getCenterY,
  getSmallerHeight,
  getVerticalOverlap,
  hasVerticalRange,
  isFiniteNumber,
  type VerticalRange,
} from './boxes';
import { hasLetter } from './letters';
import { looksLikeContactAmount, parseReceiptMoney, parseReceiptSummaryMoney } from './money';
import type { ReceiptOcrLine } from './receiptTypes';
import { receiptTotalRole, type TotalRole } from './totalRole';

// The functions in this file find the amount that belongs to the label of a total.

/** The maximum number of amounts near a label that are compared. Real receipts have fewer. */
const MAX_CANDIDATES = 20;

const amountPattern = /^\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?\s*$/i;
const amountWithTrailingOPattern = /^\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?[oO]\s*$/i;

export function looksLikeAmount(text: string): boolean {
  return amountPattern.test(text);
}

/** Returns the amount in whole dong, or null if there is none. */
export function parseTotalAmount(text: string, role: TotalRole): number | null {
  return role >= 2 ? parseReceiptSummaryMoney(text) : parseReceiptMoney(text);
}

function isAmountForRole(text: string, role: TotalRole): boolean {
  return (
    (looksLikeAmount(text) || (role >= 2 && amountWithTrailingOPattern.test(text))) &&
    !looksLikeContactAmount(text) &&
    parseTotalAmount(text, role) !== null
  );
}

type PositionedLabel = ReceiptOcrLine & VerticalRange & { right: number };
type LineWithLeftEdge = ReceiptOcrLine & VerticalRange & { left: number };

const isPositionedLabel = (line: ReceiptOcrLine): line is PositionedLabel =>
  hasVerticalRange(line) && isFiniteNumber(line.right);
const hasLeftEdge = (line: ReceiptOcrLine): line is LineWithLeftEdge =>
  hasVerticalRange(line) && isFiniteNumber(line.left);
const getLeftEdge = (label: PositionedLabel) => (isFiniteNumber(label.left) ? label.left : label.right);

/** Returns the amounts that are on the same row as the label and to its right. */
export function spatialTotalCandidates(label: ReceiptOcrLine, lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const role = receiptTotalRole(label.text);
  return findAmountsToTheRight(label, lines, (text) => isAmountForRole(text, role));
}

/** Returns the amounts to the right of a label, including negative amounts. */
export function findRowAmounts(label: ReceiptOcrLine, lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  return findAmountsToTheRight(label, lines, (text) => isAmountForRole(text.replace(/^\s*[-–−]\s*/, ''), 1));
}

function findAmountsToTheRight(
  label: ReceiptOcrLine,
  lines: ReceiptOcrLine[],
  isAmount: (text: string) => boolean,
): ReceiptOcrLine[] {
  if (!isPositionedLabel(label)) return [];
  const amounts = lines.filter(
    (line): line is LineWithLeftEdge =>
      line !== label &&
      hasLeftEdge(line) &&
      line.left >= label.right &&
      getVerticalOverlap(line, label) >= 0.2 * getSmallerHeight(line, label) &&
      isAmount(line.text.replace(/^\s*[dđ₫](?=\d)/i, '')),
  );
  if (amounts.length < 2 || amounts.length > MAX_CANDIDATES) return amounts;
  const amountsOfThisLabel = amounts.filter((amount) => !belongsToCloserLabel(amount, label, lines));
  return amountsOfThisLabel.length > 0 ? amountsOfThisLabel : amounts;
}

/** True if the amount is closer to another label. */
function belongsToCloserLabel(
  amount: LineWithLeftEdge,
  label: PositionedLabel,
  lines: ReceiptOcrLine[],
): boolean {
  const angle = isFiniteNumber(label.angle) && Math.abs(label.angle) <= 15 ? label.angle : 0;
  const tiltOffset =
    angle !== 0 && isFiniteNumber(amount.right)
      ? (getCenterX({ left: amount.left, right: amount.right }) -
          getCenterX({ left: getLeftEdge(label), right: label.right })) *
        Math.tan((angle * Math.PI) / 180)
      : 0;
  const getDistanceToAmount = (line: VerticalRange) =>
    Math.abs(getCenterY(line) + tiltOffset - getCenterY(amount));
  return lines.some(
    (line) =>
      line !== label &&
      line !== amount &&
      isPositionedLabel(line) &&
      line.right <= amount.left &&
      getDistanceToAmount(line) + 1 < getDistanceToAmount(label) &&
      hasLetter(line.text),
  );
}

/** Finds the amount just above or below the label of the amount to pay. */
export function nearbyPayableTotalCandidates(
  label: ReceiptOcrLine,
  lines: ReceiptOcrLine[],
): ReceiptOcrLine[] {
  if (!isPositionedLabel(label) || receiptTotalRole(label.text) < 2) return [];
  const linesToTheRight = lines.filter(
    (line): line is LineWithLeftEdge => line !== label && hasLeftEdge(line) && line.left >= label.right,
  );
  const isReadableAmount = (line: ReceiptOcrLine) => parseReceiptSummaryMoney(line.text) !== null;
  // If the amount on the same row is unreadable, an amount from another row must not replace it.
  if (
    linesToTheRight.some(
      (line) => getVerticalOverlap(line, label) > 0 && /\d/.test(line.text) && !isReadableAmount(line),
    )
  )
    return [];

  const nearbyAmounts = linesToTheRight
    .map((line) => ({ line, gap: getVerticalGap(line, label) }))
    .filter(
      ({ line, gap }) =>
        gap >= 0 &&
        gap <= 1.5 * getSmallerHeight(line, label) &&
        isReadableAmount(line) &&
        !looksLikeContactAmount(line.text),
    )
    .sort((a, b) => a.gap - b.gap)
    .slice(0, MAX_CANDIDATES)
    .filter(({ line }) => !hasOtherLabel(line, label, lines));
  const [first, second] = nearbyAmounts;
  if (!first) return [];
  const areTwoEquallyClose = second && second.gap - first.gap <= 0.2 * getSmallerHeight(first.line, label);
  return areTwoEquallyClose ? [first.line, second.line] : [first.line];
}

/** Returns the vertical distance in pixels, which is negative if the texts overlap. */
function getVerticalGap(a: VerticalRange, b: VerticalRange): number {
  return -getVerticalOverlap(a, b);
}

/** True if the amount has another label on its own row. */
export function hasOtherLabel(
  amount: ReceiptOcrLine & VerticalRange,
  label: ReceiptOcrLine,
  lines: ReceiptOcrLine[],
): boolean {
  return lines.some(
    (line) =>
      line !== label &&
      line !== amount &&
      hasVerticalRange(line) &&
      isFiniteNumber(line.right) &&
      isFiniteNumber(amount.left) &&
      line.right <= amount.left &&
      getVerticalOverlap(line, amount) > 0.5 * getSmallerHeight(line, amount) &&
      hasLetter(line.text),
  );
}

/** Returns the line if it contains the amount that belongs to the label. Null if it doesn't. */
export function adjacentTotalCandidate(
  label: ReceiptOcrLine,
  line: ReceiptOcrLine | undefined,
  isBeforeLabel = false,
): ReceiptOcrLine | null {
  if (!line || !isAmountForRole(line.text, receiptTotalRole(label.text))) return null;
  const verticalEdges = [label.top, label.bottom, line.top, line.bottom];
  // Without positions, the distance can't be checked, so the line is accepted.
  if (verticalEdges.every((edge) => edge === undefined)) return line;
  if (!hasVerticalRange(label) || !hasVerticalRange(line)) return null;
  // A number to the left of the label belongs to another column.
  if (isFiniteNumber(label.left) && isFiniteNumber(line.right) && line.right < label.left) return null;
  const height = getSmallerHeight(label, line);
  const distanceToLabel = isBeforeLabel ? label.top - line.bottom : line.top - label.bottom;
  return distanceToLabel >= -0.2 * height && distanceToLabel <= 1.5 * height ? line : null;
}
