import { isAmount } from '@/src/ledger/money';
import { getCenterX, getHeight, isPositioned, type PositionedLine } from '../boxes';
import { getClampedConfidence } from '../confidence';
import { isAmountText } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';
import { replaceLines } from './replaceLines';

const amountToPayPattern = /^(?:tong )?tien thanh toan\s*:?$/;
const netAmountPattern = /^tien hang\s*:?$/;
const taxAmountPattern = /^tien thue\s*:?$/;
const totalTitlePattern = /^tong cong\s*:?$/;
const taxRateTitlePattern = /^thue suat\s*\d+\s*%$/;

/** Finds the amount to pay in the summary of a VAT invoice, and writes it after its label. */
export function receiptVatSummaryRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positionedLines = lines.filter(isPositioned);
  const removedLines = new Set<ReceiptOcrLine>();
  const lineReplacements = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const amountToPayLabel of findMatchingLabels(positionedLines, amountToPayPattern)) {
    const summaryBlock = findSummaryBlock(amountToPayLabel, positionedLines);
    if (!summaryBlock) continue;
    const totalTitles = findMatchingLabels(positionedLines, totalTitlePattern).filter(
      (line) =>
        line.left > amountToPayLabel.right &&
        line.top < summaryBlock.netLabel.bottom &&
        summaryBlock.netLabel.top - line.bottom <= 4 * summaryBlock.rowGap,
    );
    // Removes these labels, so that no wrong amount is used as the total.
    for (const line of [amountToPayLabel, ...totalTitles]) removedLines.add(line);
    const [totalTitle, ...otherTotalTitles] = totalTitles;
    if (!totalTitle || otherTotalTitles.length > 0) continue;

    const amounts = findAmountsUnder(totalTitle, summaryBlock, positionedLines).filter(
      (line) =>
        line.left >= totalTitle.left - getHeight(amountToPayLabel) &&
        line.left <= totalTitle.right + (totalTitle.right - totalTitle.left),
    );
    const parsedAmounts = amounts.map((line) => parseWholeDong(line.text));
    const total = parsedAmounts.at(-1);
    if (parsedAmounts.length > 3 || !isAmount(total) || !parsedAmounts.every(Number.isSafeInteger)) continue;
    const areAmountsConsistent =
      parsedAmounts.length === 3 && Math.abs(parsedAmounts[0]! + parsedAmounts[1]! - total) <= 1;
    if (!areAmountsConsistent && !isConfirmedByTaxRates(total, totalTitle, summaryBlock, positionedLines))
      continue;

    removedLines.delete(amountToPayLabel);
    removedLines.add(amounts.at(-1)!);
    lineReplacements.set(amountToPayLabel, {
      ...amountToPayLabel,
      text: `Tiền thanh toán: ${total}`,
      ...(!areAmountsConsistent && {
        reviewIssue: 'inconsistent-vat-components',
        confidence: Math.min(0.55, getClampedConfidence(amountToPayLabel)),
      }),
    });
  }
  return replaceLines(lines, removedLines, lineReplacements);
}

interface SummaryBlock {
  amountToPayLabel: PositionedLine;
  netLabel: PositionedLine;
  /** The largest distance between two rows of the summary, in pixels. */
  rowGap: number;
}

/** Finds the labels of the net amount, the tax and the amount to pay. Null if one is missing. */
function findSummaryBlock(
  amountToPayLabel: PositionedLine,
  positionedLines: PositionedLine[],
): SummaryBlock | null {
  const labelHeight = getHeight(amountToPayLabel);
  const labelsAbove = positionedLines.filter(
    (line) =>
      Math.abs(line.left - amountToPayLabel.left) <= labelHeight &&
      line.top < amountToPayLabel.top &&
      amountToPayLabel.top - line.top <= 8 * labelHeight,
  );
  const [netLabel, ...otherNets] = findMatchingLabels(labelsAbove, netAmountPattern);
  const [taxLabel, ...otherTaxes] = findMatchingLabels(labelsAbove, taxAmountPattern);
  if (!netLabel || !taxLabel || otherNets.length > 0 || otherTaxes.length > 0 || netLabel.top >= taxLabel.top)
    return null;
  return {
    amountToPayLabel,
    netLabel,
    rowGap: Math.max(taxLabel.top - netLabel.top, amountToPayLabel.top - taxLabel.top),
  };
}

/** Returns the amounts between a column title and the end of the summary, from top to bottom. */
function findAmountsUnder(
  title: PositionedLine,
  { amountToPayLabel, rowGap }: SummaryBlock,
  positionedLines: PositionedLine[],
) {
  const summaryBottom = amountToPayLabel.bottom + 2 * rowGap;
  return positionedLines
    .filter((line) => line.top > title.bottom && line.bottom <= summaryBottom && isAmountText(line.text))
    .sort((a, b) => a.top - b.top);
}

/** True if the amounts for all tax rates add up to the total. */
function isConfirmedByTaxRates(
  total: number,
  title: PositionedLine,
  block: SummaryBlock,
  positionedLines: PositionedLine[],
): boolean {
  const { amountToPayLabel, rowGap } = block;
  const taxRateTitles = findMatchingLabels(positionedLines, taxRateTitlePattern)
    .filter(
      (line) =>
        line.left > amountToPayLabel.right &&
        line.right < title.left &&
        Math.abs(line.top - title.top) <= 3 * rowGap,
    )
    .sort((a, b) => a.left - b.left);
  const amountsToPay = taxRateTitles
    .map((rate, index) => {
      const [before, after] = [taxRateTitles[index - 1], taxRateTitles[index + 1]];
      const columnLeft = before ? (before.right + rate.left) / 2 : rate.left - getHeight(amountToPayLabel);
      const columnRight = after ? (rate.right + after.left) / 2 : title.left;
      const amounts = findAmountsUnder(rate, block, positionedLines).filter(
        (line) => getCenterX(line) >= columnLeft && getCenterX(line) < columnRight,
      );
      return amounts.length === 3 ? parseWholeDong(amounts[2]!.text) : 0;
    })
    .filter((value) => value > 0 && Number.isSafeInteger(value));
  const sumOfAmountsToPay = amountsToPay.reduce((all, value) => all + value, 0);
  return amountsToPay.length >= 2 && Math.abs(sumOfAmountsToPay - total) <= 1;
}

function findMatchingLabels(lines: PositionedLine[], pattern: RegExp): PositionedLine[] {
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
