import { getAmountKindOfLine } from './amountKinds';
import { parseReceiptItemMoney } from './money';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';
import { splitLines } from './splitLines';

/** Returns -1 for the label of a discount, 1 for a fee or a tax, and null for any other label. */
export function receiptAdjustmentLabel(text: string): -1 | 1 | null {
  // Labels such as "Tổng thuế" (total tax) repeat amounts from other lines, so they are not counted again.
  const isRepeatedAmount = /^tong\b|\bgom\b/.test(normalizeReceiptLabel(text));
  return (!isRepeatedAmount && getAmountKindOfLine(text)?.effectOnTotal) || null;
}

const labelAndAmount = /^(.*?)\s+(-?\d[\d., \u00a0]*(?:vnd|đ|d|₫)?)$/i;

/** Returns the sum of the fees and taxes in the text of a receipt, minus its discounts. */
export function observedReceiptAdjustments(rawText: string): number {
  let adjustmentSum = 0;
  for (const line of splitLines(rawText)) {
    const [, label, amount] = labelAndAmount.exec(line) ?? [];
    if (label === undefined || amount === undefined) continue;
    const adjustmentSign = receiptAdjustmentLabel(label);
    const isNegative = amount.startsWith('-');
    // Fees and taxes with a minus sign are ignored, because they are recognition errors.
    if (adjustmentSign === null || (adjustmentSign === 1 && isNegative)) continue;
    adjustmentSum += adjustmentSign * (parseReceiptItemMoney(isNegative ? amount.slice(1) : amount) ?? 0);
  }
  return adjustmentSum;
}
