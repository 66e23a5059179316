import {
  getCenterY,
  getHeight,
  getHorizontalOverlap,
  getSmallerHeight,
  getVerticalOverlap,
  isPositioned,
  type PositionedLine,
} from '../boxes';
import { getLowestConfidence } from '../confidence';
import { formatItemRow, formatWithDots, matchesTotal } from '../itemRow';
import { isReceiptLabel } from '../labels';
import { getLetters } from '../letters';
import {
  isAmountText,
  isYearOrCode,
  looksLikeContactAmount,
  parseReceiptItemMoney,
  parseReceiptMoney,
  usesThousandsSeparators,
} from '../money';
import {
  isReceiptQuantityText,
  isReceiptQuantityWithUnit,
  isUnitOfMeasure,
  isValidQuantity,
  parseDecimal,
  removeUnitAfterQuantity,
} from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { replaceLines } from './replaceLines';
import { findSummaryTop } from './summaryTop';

/** Matches a quantity with its unit price, such as "2 x 10.000đ". */
const quantityTimesPrice = /^(\d+(?:[.,]\d+)?)\s*[x×*@]\s*(\d[\d., ]*(?:vnd|[đd₫])?)$/i;
/** Matches a quantity before an item name, as in "2 x Coca". */
const quantityBeforeName = /^\d+(?:[.,]\d+)?\s*[xX×]\s/;
/** Matches a text that contains an amount, or a quantity with its price. */
const containsNumbers = /\d\s*(?:[xX*@]|[.,]\d{3})/;

/** The part of the receipt above the totals, where the items are listed. */
interface ItemArea {
  linesAboveSummary: PositionedLine[];
  names: PositionedLine[];
  amounts: PositionedLine[];
}

interface NameAndAmount {
  name: PositionedLine;
  amount: PositionedLine;
  quantity: PositionedLine | undefined;
}

type RemovedLines = Set<ReceiptOcrLine>;
type LineReplacements = Map<ReceiptOcrLine, ReceiptOcrLine>;

/** Reads items from receipts without column titles. The numbers are beside the name or below it. */
export function receiptUnheadedRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positionedLines = lines.filter(isPositioned);
  const summaryTop = findSummaryTop(lines, positionedLines);
  if (summaryTop === Number.POSITIVE_INFINITY) return lines;
  const linesAboveSummary = positionedLines.filter((line) => line.bottom < summaryTop);
  const hasThousandsSeparators = usesThousandsSeparators(lines);
  const itemArea = {
    linesAboveSummary,
    names: linesAboveSummary.filter(isPossibleName),
    amounts: positionedLines.filter(
      (line) =>
        line.top < summaryTop &&
        isAmountText(line.text) &&
        !looksLikeContactAmount(line.text) &&
        !(hasThousandsSeparators && isYearOrCode(line.text)),
    ),
  };
  const removedLines: RemovedLines = new Set();
  const lineReplacements: LineReplacements = new Map();
  mergeNumbersBelowNames(itemArea, removedLines, lineReplacements);
  const namesWithAmounts = mergeAmountsBesideNames(itemArea, positionedLines, removedLines, lineReplacements);
  undoWrongPairs(namesWithAmounts, itemArea.names, removedLines, lineReplacements);
  return replaceLines(lines, removedLines, lineReplacements);
}

function mergeNumbersBelowNames(
  { linesAboveSummary, names, amounts }: ItemArea,
  removedLines: RemovedLines,
  lineReplacements: LineReplacements,
): void {
  for (const numbersLine of linesAboveSummary) {
    const [, quantityText, priceText] =
      quantityTimesPrice.exec(removeUnitAfterQuantity(numbersLine.text.trim())) ?? [];
    if (!quantityText || !priceText) continue;
    const quantity = parseDecimal(quantityText);
    const unitPrice = parseReceiptItemMoney(priceText);
    const name = findSingleMatch(
      names,
      (line) => !lineReplacements.has(line) && isNameAbove(line, numbersLine),
    );
    if (!isValidQuantity(quantity) || unitPrice === null || !name) continue;
    const amount = findSingleMatch(
      amounts,
      (line) =>
        !removedLines.has(line) &&
        line.left >= Math.max(name.right, numbersLine.right) &&
        isOnSameRow(line, numbersLine),
    );
    const total = amount ? parseReceiptItemMoney(amount.text) : null;
    if (!amount || total === null || !matchesTotal(quantity, unitPrice, total)) continue;
    lineReplacements.set(name, {
      ...name,
      text: formatItemRow(name.text, quantity, unitPrice, total),
      right: amount.right,
      confidence: getLowestConfidence([name, numbersLine, amount]),
    });
    removedLines.add(numbersLine).add(amount);
  }
}

function mergeAmountsBesideNames(
  { names, amounts }: ItemArea,
  positionedLines: PositionedLine[],
  removedLines: RemovedLines,
  lineReplacements: LineReplacements,
): NameAndAmount[] {
  const namesWithAmounts: NameAndAmount[] = [];
  for (const name of names) {
    if (removedLines.has(name) || lineReplacements.has(name) || isReceiptQuantityWithUnit(name.text))
      continue;
    const startsWithQuantity = quantityBeforeName.test(name.text);
    if (!startsWithQuantity && containsNumbers.test(name.text)) continue;
    const parseAmount = startsWithQuantity ? parseReceiptItemMoney : parseReceiptMoney;
    const amount = findSingleMatch(
      amounts,
      (line) =>
        line !== name &&
        !removedLines.has(line) &&
        line.left >= name.right &&
        isOnSameRow(line, name) &&
        parseAmount(line.text) !== null,
    );
    if (!amount) continue;
    const total = parseAmount(amount.text)!;
    const quantityCell = findSingleMatch(
      positionedLines,
      (line) => !removedLines.has(line) && isQuantityToTheLeft(line, name),
    );
    const quantity = quantityCell ? parseDecimal(quantityCell.text.replace(/[xX\s]/g, '')) : 1;
    const unitPrice = total / quantity;
    const needsThousandsDots = total < 10_000 || isYearOrCode(String(total));
    removedLines.add(amount);
    if (quantityCell) removedLines.add(quantityCell);
    if (!isValidQuantity(quantity) || !Number.isSafeInteger(unitPrice)) {
      lineReplacements.set(name, { ...name, reviewIssue: 'inconsistent-item' });
      continue;
    }
    lineReplacements.set(name, {
      ...name,
      text: quantityCell
        ? formatItemRow(name.text, quantity, unitPrice, total)
        : `${name.text} ${needsThousandsDots ? formatWithDots(total) : total}`,
      right: amount.right,
      confidence: Math.min(quantityCell ? 0.55 : 0.65, getLowestConfidence([name, amount])),
    });
    namesWithAmounts.push({ name, amount, quantity: quantityCell });
  }
  return namesWithAmounts;
}

function findSingleMatch<Line>(lines: Line[], matches: (line: Line) => boolean): Line | undefined {
  const matchingLines = lines.filter(matches);
  return matchingLines.length === 1 ? matchingLines[0] : undefined;
}

function isPossibleName({ text }: ReceiptOcrLine): boolean {
  const isQuantityAndPrice = quantityTimesPrice.test(removeUnitAfterQuantity(text.trim()));
  return (
    getLetters(text).length >= 3 && !isQuantityAndPrice && !isUnitOfMeasure(text) && !isReceiptLabel(text)
  );
}

function isNameAbove(name: PositionedLine, numbers: PositionedLine): boolean {
  const verticalGap = numbers.top - name.bottom;
  return (
    verticalGap >= 0 &&
    verticalGap <= 1.5 * Math.max(getHeight(name), getHeight(numbers)) &&
    Math.abs(name.left - numbers.left) < 2 * getHeight(name)
  );
}

function isOnSameRow(amount: PositionedLine, line: PositionedLine): boolean {
  return getVerticalOverlap(amount, line) >= 0.3 * getSmallerHeight(amount, line);
}

/** True if the line is a quantity to the left of a name, such as "2", "2x" or "1,5". */
function isQuantityToTheLeft(line: PositionedLine, name: PositionedLine): boolean {
  return (
    line.right <= name.left &&
    Math.abs(getCenterY(line) - getCenterY(name)) < 0.6 * getSmallerHeight(line, name) &&
    isReceiptQuantityText(line.text.trim().replace(/\s*[xX]$/, ''))
  );
}

/** Separates a name from an amount that belongs to another name. */
function undoWrongPairs(
  namesWithAmounts: NameAndAmount[],
  names: PositionedLine[],
  removedLines: RemovedLines,
  lineReplacements: LineReplacements,
): void {
  const isWrongPair = ({ name, amount }: NameAndAmount) =>
    lineReplacements.has(name) &&
    getCenterY(amount) < getCenterY(name) - 0.25 * getHeight(name) &&
    names.some((line) => {
      const distanceBelowLine = getCenterY(name) - getCenterY(line);
      return (
        distanceBelowLine > 0 &&
        distanceBelowLine <= 2 * getHeight(name) &&
        getHorizontalOverlap(line, name) > 0 &&
        !removedLines.has(line) &&
        !lineReplacements.has(line) &&
        !isAmountText(line.text)
      );
    });
  for (let hasChanged = true; hasChanged; ) {
    hasChanged = false;
    for (const wrongPair of namesWithAmounts.filter(isWrongPair)) {
      lineReplacements.delete(wrongPair.name);
      removedLines.delete(wrongPair.amount);
      if (wrongPair.quantity) removedLines.delete(wrongPair.quantity);
      hasChanged = true;
    }
  }
}
