import {
  type AmountLines,
  findFinalTotal,
  isConfirmedTotal,
  readAmountLines,
  subtractChange,
} from './amountLines';
import {
  getSmallerHeight,
  getVerticalOverlap,
  hasVerticalRange,
  isFiniteNumber,
  type VerticalRange,
} from './boxes';
import { getClampedConfidence } from './confidence';
import { isDateOrCode, looksLikeContactAmount, usesThousandsSeparators } from './money';
import type { ReceiptOcrLine } from './receiptTypes';
import {
  adjacentTotalCandidate,
  hasOtherLabel,
  nearbyPayableTotalCandidates,
  parseTotalAmount,
  spatialTotalCandidates,
} from './totalAmountCandidates';
import { cleanTotalLabel, getTotalLabelRole, hasAmountToPayWords, isAmountDueLabel } from './totalLabels';
import type { TotalRole } from './totalRole';

export interface ReceiptTotal {
  amount: number;
  /** From 0 to 1. A higher score means that the amount is more likely the total. */
  score: number;
  /** From 0 to 1. Shows how reliably the amount was recognized. */
  evidenceConfidence: number;
  role: TotalRole;
}

/** Returns the amount to pay, and whether another total contradicts it. */
export function chooseReceiptTotal(
  lines: ReceiptOcrLine[],
  pageHeight: number,
  amountLines = readAmountLines([]),
): { total: ReceiptTotal | null; hasConflict: boolean } {
  const hasThousandsSeparators = usesThousandsSeparators(lines);
  const totalCandidates = lines
    .map((_, index) => readTotalCandidate(lines, index, pageHeight, hasThousandsSeparators))
    .filter((candidate) => candidate !== null)
    .map((candidate) => ({ ...candidate, amount: subtractChange(candidate.amount, amountLines) }))
    .sort((a, b) => b.role - a.role || b.score - a.score);
  const [best] = totalCandidates;
  // If the amount to pay is printed but unreadable, a subtotal must not replace it.
  if ((best?.role ?? 0) < 2 && hasAmountToPay(lines)) return { total: null, hasConflict: false };
  if (!best) return { total: findConfirmedTotal(amountLines), hasConflict: false };
  const candidatesWithSameRole = totalCandidates.filter(({ role }) => role === best.role);
  // True if the first total, after its discounts and fees, equals the second total.
  const matchesAfterAdjustments = (before: ReceiptTotal, after: ReceiptTotal) =>
    findFinalTotal(before.amount, amountLines) === after.amount;
  const total = candidatesWithSameRole.find((other) => matchesAfterAdjustments(best, other)) ?? best;
  const hasConflict = candidatesWithSameRole.some(
    (other) =>
      other.amount !== total.amount &&
      !matchesAfterAdjustments(other, total) &&
      other.score >= 0.8 &&
      total.score - other.score < 0.15,
  );
  return { total, hasConflict };
}

/** Finds a total that has an unclear label, such as "Thành tiền" (amount), but matches the amounts above. */
function findConfirmedTotal(amountLines: AmountLines): ReceiptTotal | null {
  const amount = amountLines.lines.findLast(({ hasTotalLabel }) => hasTotalLabel)?.amount;
  if (!amount || !isConfirmedTotal(amount, amountLines)) return null;
  const confidence = getClampedConfidence({});
  return { amount, score: confidence, evidenceConfidence: confidence, role: 1 };
}

function readTotalCandidate(
  lines: ReceiptOcrLine[],
  index: number,
  pageHeight: number,
  hasThousandsSeparators: boolean,
): ReceiptTotal | null {
  const labelLine = lines[index]!;
  const role = getTotalLabelRole(labelLine.text);
  if (role === 0) return null;
  const inlineAmountText = findInlineAmountText(labelLine.text);
  const amountLine = inlineAmountText === null ? findAmountLine(lines, index, role) : labelLine;
  const text = inlineAmountText ?? findLastNumber(amountLine?.text);
  if (!amountLine || !text || looksLikeContactAmount(text) || isDateOrCode(text, hasThousandsSeparators))
    return null;
  const amount = parseTotalAmount(text, role);
  if (amount === null) return null;

  const confidence = getClampedConfidence(amountLine);
  const isNearPageBottom = pageHeight > 0 && (amountLine.bottom ?? 0) / pageHeight >= 0.55;
  const score = Math.min(
    labelLine.reviewIssue === 'inconsistent-vat-components' ? 0.65 : 1,
    0.52 +
      0.22 * confidence +
      (amountLine === labelLine ? 0.14 : 0.08) +
      (isNearPageBottom ? 0.08 : 0) +
      (role >= 2 || hasAmountToPayWords(labelLine.text) ? 0.12 : 0),
  );
  return { amount, score, evidenceConfidence: Math.min(score, confidence), role };
}

/** Returns the amount after the label, such as "150.000đ", or null if the text contains no number. */
function findInlineAmountText(text: string): string | null {
  const label = cleanTotalLabel(text)
    .replace(/^t[06b]ng\b/i, 'Tong')
    .replace(/^s[06]\s+ti[eêềể]n\b/i, 'So tien');
  return /(?:^|[^\p{L}\d.,])((?:\d|[A-Za-z]\d).*)$/u.exec(label)?.[1]?.trim() ?? null;
}

function findLastNumber(text: string | undefined): string | undefined {
  return text?.match(/\d[\d.,\s]*/g)?.at(-1);
}

/** Finds the line with the amount that belongs to a label. */
function findAmountLine(lines: ReceiptOcrLine[], index: number, role: TotalRole): ReceiptOcrLine | null {
  const labelLine = lines[index]!;
  const sameRowAmounts = spatialTotalCandidates(labelLine, lines);
  if (new Set(sameRowAmounts.map((line) => parseTotalAmount(line.text, role))).size > 1) return null;
  if (sameRowAmounts[0]) return sameRowAmounts[0];
  const nearbyAmounts = nearbyPayableTotalCandidates(labelLine, lines);
  if (nearbyAmounts.length > 1) return null;
  if (nearbyAmounts[0]) return nearbyAmounts[0];
  const previousLineAmount = isAmountDueLabel(labelLine.text)
    ? adjacentTotalCandidate(labelLine, lines[index - 1], true)
    : null;
  return previousLineAmount ?? adjacentTotalCandidate(labelLine, lines[index + 1]);
}

/** Matches a number at the end of a text, with or without a currency. */
const endsInNumber = /\d\S*(?:\s(?:vn)?[dđ₫]\S*)?$/i;

/** True if the receipt shows the amount to pay, even if the number is unreadable. */
export function hasAmountToPay(lines: ReceiptOcrLine[]): boolean {
  const hasThousandsSeparators = usesThousandsSeparators(lines);
  return lines.some((label, index) => {
    if (getTotalLabelRole(label.text) < 2) return false;
    const inlineAmountText = findInlineAmountText(label.text);
    if (inlineAmountText && endsInNumber.test(inlineAmountText))
      return (
        !looksLikeContactAmount(inlineAmountText) && !isDateOrCode(inlineAmountText, hasThousandsSeparators)
      );
    if (hasVerticalRange(label))
      return lines.some((line) => line !== label && isNumberNearLabel(line, label, lines));
    return [lines[index - 1], lines[index + 1]].some((line) => line && isSingleNumber(line.text));
  });
}

function isNumberNearLabel(
  line: ReceiptOcrLine,
  label: ReceiptOcrLine & VerticalRange,
  lines: ReceiptOcrLine[],
): boolean {
  if (!hasVerticalRange(line) || !/\d/.test(line.text)) return false;
  const labelLeftEdge = isFiniteNumber(label.left) ? label.left : Number.NEGATIVE_INFINITY;
  if (isFiniteNumber(line.left) && isFiniteNumber(line.right) && line.right < labelLeftEdge) return false;
  const verticalOverlap = getVerticalOverlap(line, label);
  const smallerLineHeight = getSmallerHeight(line, label);
  if (verticalOverlap >= 0.2 * smallerLineHeight) return true;
  const isNearLabel = verticalOverlap <= 0 && -verticalOverlap <= 1.5 * smallerLineHeight;
  return isNearLabel && isSingleNumber(line.text) && !hasOtherLabel(line, label, lines);
}

/** True if the text is only a number, with or without a currency. False for phone numbers. */
function isSingleNumber(text: string): boolean {
  if (looksLikeContactAmount(text)) return false;
  const isCurrencyWord = (word: string | undefined) => /^(?:vnd|đ|d|₫)$/i.test(word ?? '');
  const words = text.trim().split(/\s+/);
  if (words.length > 1 && isCurrencyWord(words[0])) words.shift();
  if (words.length > 1 && isCurrencyWord(words.at(-1))) words.pop();
  return words.length === 1 && /\d\D*\d/.test(words[0]!);
}
