import { isAmount } from '@/src/ledger/money';
import { centerXOf, heightOf, isPositioned, type PositionedLine } from '../boxes';
import { clampedConfidence } from '../confidence';
import { isAmountText } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';
import { replaceLines } from './replaceLines';

const payablePattern = /^(?:tong )?tien thanh toan\s*:?$/;
const netPattern = /^tien hang\s*:?$/;
const taxPattern = /^tien thue\s*:?$/;
const totalTitlePattern = /^tong cong\s*:?$/;
const rateTitlePattern = /^thue suat\s*\d+\s*%$/;

/** Finds the amount to pay in the summary of a VAT invoice, and writes it after its label. */
export function receiptVatSummaryRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positioned = lines.filter(isPositioned);
  const removed = new Set<ReceiptOcrLine>();
  const replacements = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const payableLabel of findLabels(positioned, payablePattern)) {
    const summaryBlock = findSummaryBlock(payableLabel, positioned);
    if (!summaryBlock) continue;
    const totalTitles = findLabels(positioned, totalTitlePattern).filter(
      (line) =>
        line.left > payableLabel.right &&
        line.top < summaryBlock.netLabel.bottom &&
        summaryBlock.netLabel.top - line.bottom <= 4 * summaryBlock.rowGap,
    );
    // If the summary is unreadable, its labels are removed, because they could get the amount of a single tax rate.
    for (const line of [payableLabel, ...totalTitles]) removed.add(line);
    const [totalTitle, ...otherTotalTitles] = totalTitles;
    if (!totalTitle || otherTotalTitles.length > 0) continue;

    const amounts = findAmountsUnder(totalTitle, summaryBlock, positioned).filter(
      (line) =>
        line.left >= totalTitle.left - heightOf(payableLabel) &&
        line.left <= totalTitle.right + (totalTitle.right - totalTitle.left),
    );
    const parsedAmounts = amounts.map((line) => parseWholeDong(line.text));
    const total = parsedAmounts.at(-1);
    if (parsedAmounts.length > 3 || !isAmount(total) || !parsedAmounts.every(Number.isSafeInteger)) continue;
    const isConsistent =
      parsedAmounts.length === 3 && Math.abs(parsedAmounts[0]! + parsedAmounts[1]! - total) <= 1;
    if (!isConsistent && !isConfirmedByTaxRates(total, totalTitle, summaryBlock, positioned)) continue;

    removed.delete(payableLabel);
    removed.add(amounts.at(-1)!);
    replacements.set(payableLabel, {
      ...payableLabel,
      text: `Tiền thanh toán: ${total}`,
      ...(!isConsistent && {
        reviewIssue: 'inconsistent-vat-components',
        confidence: Math.min(0.55, clampedConfidence(payableLabel)),
      }),
    });
  }
  return replaceLines(lines, removed, replacements);
}

interface SummaryBlock {
  payableLabel: PositionedLine;
  netLabel: PositionedLine;
  /** The largest distance between two rows of the summary, in pixels. */
  rowGap: number;
}

/**
 * Finds the labels of the net amount and the tax above the label of the amount to pay. Returns null if one is missing.
 */
function findSummaryBlock(payableLabel: PositionedLine, positioned: PositionedLine[]): SummaryBlock | null {
  const labelHeight = heightOf(payableLabel);
  const labelsAbove = positioned.filter(
    (line) =>
      Math.abs(line.left - payableLabel.left) <= labelHeight &&
      line.top < payableLabel.top &&
      payableLabel.top - line.top <= 8 * labelHeight,
  );
  const [netLabel, ...otherNets] = findLabels(labelsAbove, netPattern);
  const [taxLabel, ...otherTaxes] = findLabels(labelsAbove, taxPattern);
  if (!netLabel || !taxLabel || otherNets.length > 0 || otherTaxes.length > 0 || netLabel.top >= taxLabel.top)
    return null;
  return {
    payableLabel,
    netLabel,
    rowGap: Math.max(taxLabel.top - netLabel.top, payableLabel.top - taxLabel.top),
  };
}

/** Returns the amounts between a column title and the end of the summary, from top to bottom. */
function findAmountsUnder(
  title: PositionedLine,
  { payableLabel, rowGap }: SummaryBlock,
  positioned: PositionedLine[],
) {
  const summaryBottom = payableLabel.bottom + 2 * rowGap;
  return positioned
    .filter((line) => line.top > title.bottom && line.bottom <= summaryBottom && isAmountText(line.text))
    .sort((a, b) => a.top - b.top);
}

/** Whether the amounts for the single tax rates add up to the total. */
function isConfirmedByTaxRates(
  total: number,
  title: PositionedLine,
  block: SummaryBlock,
  positioned: PositionedLine[],
): boolean {
  const { payableLabel, rowGap } = block;
  const rateTitles = findLabels(positioned, rateTitlePattern)
    .filter(
      (line) =>
        line.left > payableLabel.right &&
        line.right < title.left &&
        Math.abs(line.top - title.top) <= 3 * rowGap,
    )
    .sort((a, b) => a.left - b.left);
  const amountsToPay = rateTitles
    .map((rate, index) => {
      const [before, after] = [rateTitles[index - 1], rateTitles[index + 1]];
      const columnLeft = before ? (before.right + rate.left) / 2 : rate.left - heightOf(payableLabel);
      const columnRight = after ? (rate.right + after.left) / 2 : title.left;
      const amounts = findAmountsUnder(rate, block, positioned).filter(
        (line) => centerXOf(line) >= columnLeft && centerXOf(line) < columnRight,
      );
      return amounts.length === 3 ? parseWholeDong(amounts[2]!.text) : 0;
    })
    .filter((value) => value > 0 && Number.isSafeInteger(value));
  const sum = amountsToPay.reduce((all, value) => all + value, 0);
  return amountsToPay.length >= 2 && Math.abs(sum - total) <= 1;
}

function findLabels(lines: PositionedLine[], pattern: RegExp): PositionedLine[] {
  return lines.filter((line) => pattern.test(normalizeCell(line.text)));
}

/** Returns the text in lower case, without accents, and without the vertical lines of the table ("|"). */
function normalizeCell(text: string): string {
  return normalizeReceiptLabel(text).replace(/^[\s|│┃]+|[\s|│┃]+$/g, '');
}

/** Returns the amount in whole dong, without its decimals. */
function parseWholeDong(text: string): number {
  return Number(
    text
      .replace(/[^\d.,]/g, '')
      .replace(/[.,]\d{2}$/, '')
      .replace(/[.,]/g, ''),
  );
}
