import { isAmount } from '@/src/ledger/money';
import { centreOf, heightOf, isPositioned, type PositionedLine } from '../boxes';
import { clampedConfidence } from '../confidence';
import { isMoneyCell } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';
import { rewriteLines } from './replaceLines';

const payableLabel = /^(?:tong )?tien thanh toan\s*:?$/;
const goodsLabel = /^tien hang\s*:?$/;
const taxLabel = /^tien thue\s*:?$/;
const totalTitle = /^tong cong\s*:?$/;
const rateTitle = /^thue suat\s*\d+\s*%$/;

/**
 * Reads the block that closes a VAT e-invoice: goods, tax and payable stacked at the left, a column for each tax
 * rate and one for the totals at the right. The payable label gets its amount: "Tiền thanh toán: 108000".
 */
export function receiptVatSummaryRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positioned = lines.filter(isPositioned);
  const merged = new Set<ReceiptOcrLine>();
  const rewritten = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const payable of labelled(positioned, payableLabel)) {
    const block = blockOf(payable, positioned);
    if (!block) continue;
    const titles = labelled(positioned, totalTitle).filter(
      (line) =>
        line.left > payable.right &&
        line.top < block.goods.bottom &&
        block.goods.top - line.bottom <= 4 * block.rowGap,
    );
    // A block that stays unread must not leave a label behind that takes the amount of a single tax rate.
    for (const line of [payable, ...titles]) merged.add(line);
    const [title, ...otherTitles] = titles;
    if (!title || otherTitles.length > 0) continue;

    const amounts = amountsUnder(title, block, positioned).filter(
      (line) =>
        line.left >= title.left - heightOf(payable) && line.left <= title.right + (title.right - title.left),
    );
    const values = amounts.map((line) => wholeDong(line.text));
    const total = values.at(-1);
    if (values.length > 3 || !isAmount(total) || !values.every(Number.isSafeInteger)) continue;
    const isConsistent = values.length === 3 && Math.abs(values[0]! + values[1]! - total) <= 1;
    if (!isConsistent && !ratesAddUp(total, title, block, positioned)) continue;

    merged.delete(payable);
    merged.add(amounts.at(-1)!);
    rewritten.set(payable, {
      ...payable,
      text: `Tiền thanh toán: ${total}`,
      ...(!isConsistent && {
        reviewIssue: 'inconsistent-vat-components',
        confidence: Math.min(0.55, clampedConfidence(payable)),
      }),
    });
  }
  return rewriteLines(lines, merged, rewritten);
}

interface Block {
  payable: PositionedLine;
  goods: PositionedLine;
  /** The larger of the two distances between its three labels. */
  rowGap: number;
}

/** The labels of goods and tax above a payable label, one each. */
function blockOf(payable: PositionedLine, positioned: PositionedLine[]): Block | null {
  const height = heightOf(payable);
  const above = positioned.filter(
    (line) =>
      Math.abs(line.left - payable.left) <= height &&
      line.top < payable.top &&
      payable.top - line.top <= 8 * height,
  );
  const [goods, ...otherGoods] = labelled(above, goodsLabel);
  const [tax, ...otherTaxes] = labelled(above, taxLabel);
  if (!goods || !tax || otherGoods.length > 0 || otherTaxes.length > 0 || goods.top >= tax.top) return null;
  return { payable, goods, rowGap: Math.max(tax.top - goods.top, payable.top - tax.top) };
}

/** The amounts between a column's title and the end of the block, from top to bottom. */
function amountsUnder(title: PositionedLine, { payable, rowGap }: Block, positioned: PositionedLine[]) {
  const end = payable.bottom + 2 * rowGap;
  return positioned
    .filter((line) => line.top > title.bottom && line.bottom <= end && isMoneyCell(line.text))
    .sort((a, b) => a.top - b.top);
}

/** The payable amounts of the single tax rates make the total, even where goods and tax were misread. */
function ratesAddUp(
  total: number,
  title: PositionedLine,
  block: Block,
  positioned: PositionedLine[],
): boolean {
  const { payable, rowGap } = block;
  const rates = labelled(positioned, rateTitle)
    .filter(
      (line) =>
        line.left > payable.right && line.right < title.left && Math.abs(line.top - title.top) <= 3 * rowGap,
    )
    .sort((a, b) => a.left - b.left);
  const payables = rates
    .map((rate, index) => {
      const [before, after] = [rates[index - 1], rates[index + 1]];
      const start = before ? (before.right + rate.left) / 2 : rate.left - heightOf(payable);
      const end = after ? (rate.right + after.left) / 2 : title.left;
      const amounts = amountsUnder(rate, block, positioned).filter(
        (line) => centreOf(line) >= start && centreOf(line) < end,
      );
      return amounts.length === 3 ? wholeDong(amounts[2]!.text) : 0;
    })
    .filter((value) => value > 0 && Number.isSafeInteger(value));
  const sum = payables.reduce((all, value) => all + value, 0);
  return payables.length >= 2 && Math.abs(sum - total) <= 1;
}

function labelled(lines: PositionedLine[], label: RegExp): PositionedLine[] {
  return lines.filter((line) => label.test(labelForm(line.text)));
}

/** The comparison form without the table's rules, which are read as bars of several kinds. */
function labelForm(text: string): string {
  return normalizeReceiptLabel(text).replace(/^[\s|│┃]+|[\s|│┃]+$/g, '');
}

/** The whole dong of an amount cell, whatever its decimals. */
function wholeDong(text: string): number {
  return Number(
    text
      .replace(/[^\d.,]/g, '')
      .replace(/[.,]\d{2}$/, '')
      .replace(/[.,]/g, ''),
  );
}
