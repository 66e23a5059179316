import {
  columnOverlap,
  heightOf,
  isPositioned,
  middleOf,
  type PositionedLine,
  rowOverlap,
  smallerHeight,
} from '../boxes';
import { lowestConfidence } from '../confidence';
import { addsUp, itemRowText, withDots } from '../itemRow';
import { isReceiptLabel } from '../labels';
import { lettersOf } from '../letters';
import {
  groupsAmounts,
  isCodeAmongGroups,
  isMoneyCell,
  looksLikeContactAmount,
  parseReceiptItemMoney,
  parseReceiptMoney,
} from '../money';
import {
  decimal,
  isPossibleQuantity,
  isReceiptQuantityText,
  isReceiptQuantityWithUnit,
  isUnitAlone,
  withoutCountedUnit,
} from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { rewriteLines } from './replaceLines';
import { summaryTopOf } from './summaryTop';

/** "2 x 10.000đ" and nothing else */
const multiplication = /^(\d+(?:[.,]\d+)?)\s*[x×*@]\s*(\d[\d., ]*(?:vnd|[đd₫])?)$/i;
/** "2 x Coca" */
const quantityFirst = /^\d+(?:[.,]\d+)?\s*[xX×]\s/;
/** A text that holds a multiplication or a grouped amount already. */
const hasNumbers = /\d\s*(?:[xX*@]|[.,]\d{3})/;

/** The lines above the first sum, by what they may be. */
interface ItemArea {
  all: PositionedLine[];
  names: PositionedLine[];
  amounts: PositionedLine[];
}

interface Pair {
  name: PositionedLine;
  amount: PositionedLine;
  quantity: PositionedLine | undefined;
}

type Merged = Set<ReceiptOcrLine>;
type Rewritten = Map<ReceiptOcrLine, ReceiptOcrLine>;

/**
 * Reads item lists without a table header where no photo has to be straightened for it: a name with "2 x 10.000"
 * under it, and a name with its amount on the same row.
 */
export function receiptUnheadedRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positioned = lines.filter(isPositioned);
  const summaryTop = summaryTopOf(lines, positioned);
  if (summaryTop === Number.POSITIVE_INFINITY) return lines;
  const all = positioned.filter((line) => line.bottom < summaryTop);
  const hasGroups = groupsAmounts(lines);
  const area = {
    all,
    names: all.filter(isItemLine),
    amounts: positioned.filter(
      (line) =>
        line.top < summaryTop &&
        isMoneyCell(line.text) &&
        !looksLikeContactAmount(line.text) &&
        !(hasGroups && isCodeAmongGroups(line.text)),
    ),
  };
  const merged: Merged = new Set();
  const rewritten: Rewritten = new Map();
  readMultiplications(area, merged, rewritten);
  const pairs = readRowAmounts(area, positioned, merged, rewritten);
  undoMisplacedPairs(pairs, area.names, merged, rewritten);
  return rewriteLines(lines, merged, rewritten);
}

function readMultiplications({ all, names, amounts }: ItemArea, merged: Merged, rewritten: Rewritten): void {
  for (const numbers of all) {
    const [, quantityText, priceText] = multiplication.exec(withoutCountedUnit(numbers.text.trim())) ?? [];
    if (!quantityText || !priceText) continue;
    const quantity = decimal(quantityText);
    const price = parseReceiptItemMoney(priceText);
    const name = only(names, (line) => !rewritten.has(line) && isNameOver(line, numbers));
    if (!isPossibleQuantity(quantity) || price === null || !name) continue;
    const amount = only(
      amounts,
      (line) =>
        !merged.has(line) && line.left >= Math.max(name.right, numbers.right) && isOnRow(line, numbers),
    );
    const total = amount ? parseReceiptItemMoney(amount.text) : null;
    if (!amount || total === null || !addsUp(quantity, price, total)) continue;
    rewritten.set(name, {
      ...name,
      text: itemRowText(name.text, quantity, price, total),
      right: amount.right,
      confidence: lowestConfidence([name, numbers, amount]),
    });
    merged.add(numbers).add(amount);
  }
}

function readRowAmounts(
  { names, amounts }: ItemArea,
  positioned: PositionedLine[],
  merged: Merged,
  rewritten: Rewritten,
): Pair[] {
  const pairs: Pair[] = [];
  for (const name of names) {
    if (merged.has(name) || rewritten.has(name) || isReceiptQuantityWithUnit(name.text)) continue;
    const hasQuantityFirst = quantityFirst.test(name.text);
    if (!hasQuantityFirst && hasNumbers.test(name.text)) continue;
    const read = hasQuantityFirst ? parseReceiptItemMoney : parseReceiptMoney;
    const amount = only(
      amounts,
      (line) =>
        line !== name &&
        !merged.has(line) &&
        line.left >= name.right &&
        isOnRow(line, name) &&
        read(line.text) !== null,
    );
    if (!amount) continue;
    const total = read(amount.text)!;
    const quantityCell = only(positioned, (line) => !merged.has(line) && isQuantityBefore(line, name));
    const quantity = quantityCell ? decimal(quantityCell.text.replace(/[xX\s]/g, '')) : 1;
    const price = total / quantity;
    const needsDots = total < 10_000 || isCodeAmongGroups(String(total));
    merged.add(amount);
    if (quantityCell) merged.add(quantityCell);
    if (!isPossibleQuantity(quantity) || !Number.isSafeInteger(price)) {
      rewritten.set(name, { ...name, reviewIssue: 'inconsistent-item' });
      continue;
    }
    rewritten.set(name, {
      ...name,
      text: quantityCell
        ? itemRowText(name.text, quantity, price, total)
        : `${name.text} ${needsDots ? withDots(total) : total}`,
      right: amount.right,
      confidence: Math.min(quantityCell ? 0.55 : 0.65, lowestConfidence([name, amount])),
    });
    pairs.push({ name, amount, quantity: quantityCell });
  }
  return pairs;
}

function only<Line>(lines: Line[], fits: (line: Line) => boolean): Line | undefined {
  const found = lines.filter(fits);
  return found.length === 1 ? found[0] : undefined;
}

function isItemLine({ text }: ReceiptOcrLine): boolean {
  const isPrice = multiplication.test(withoutCountedUnit(text.trim()));
  return lettersOf(text).length >= 3 && !isPrice && !isUnitAlone(text) && !isReceiptLabel(text);
}

function isNameOver(name: PositionedLine, numbers: PositionedLine): boolean {
  const gap = numbers.top - name.bottom;
  return (
    gap >= 0 &&
    gap <= 1.5 * Math.max(heightOf(name), heightOf(numbers)) &&
    Math.abs(name.left - numbers.left) < 2 * heightOf(name)
  );
}

function isOnRow(amount: PositionedLine, line: PositionedLine): boolean {
  return rowOverlap(amount, line) >= 0.3 * smallerHeight(amount, line);
}

/** "2", "2x" or "1,5" to the left of a name, on its row. */
function isQuantityBefore(line: PositionedLine, name: PositionedLine): boolean {
  return (
    line.right <= name.left &&
    Math.abs(middleOf(line) - middleOf(name)) < 0.6 * smallerHeight(line, name) &&
    isReceiptQuantityText(line.text.trim().replace(/\s*[xX]$/, ''))
  );
}

/**
 * An amount that stands higher than its name belongs to the name above when that one is still without an amount.
 * Undoing one pair frees its name, which may claim the amount of the next.
 */
function undoMisplacedPairs(
  pairs: Pair[],
  names: PositionedLine[],
  merged: Merged,
  rewritten: Rewritten,
): void {
  const isMisplaced = ({ name, amount }: Pair) =>
    rewritten.has(name) &&
    middleOf(amount) < middleOf(name) - 0.25 * heightOf(name) &&
    names.some((line) => {
      const rise = middleOf(name) - middleOf(line);
      return (
        rise > 0 &&
        rise <= 2 * heightOf(name) &&
        columnOverlap(line, name) > 0 &&
        !merged.has(line) &&
        !rewritten.has(line) &&
        !isMoneyCell(line.text)
      );
    });
  for (let hasChanged = true; hasChanged; ) {
    hasChanged = false;
    for (const pair of pairs.filter(isMisplaced)) {
      rewritten.delete(pair.name);
      merged.delete(pair.amount);
      if (pair.quantity) merged.delete(pair.quantity);
      hasChanged = true;
    }
  }
}
