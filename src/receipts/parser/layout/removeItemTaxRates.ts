import { getCenterY, getHeight, hasVerticalRange, isFiniteNumber } from '../boxes';
import { isAmountText } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';

const taxRate = /^\(?(?:vat|gtgt|thue(?: (?:suat|gtgt|vat))*) ?:? ?\d{1,2} ?%\)?$/;

/** Removes the tax rate below each item name, such as "VAT8%". */
export function removeItemTaxRates(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const isItemTaxRate = (rate: ReceiptOcrLine) => {
    if (
      !taxRate.test(normalizeReceiptLabel(rate.text)) ||
      !hasVerticalRange(rate) ||
      !isFiniteNumber(rate.right)
    )
      return false;
    const amountsOnSameRow = lines.filter(
      (line) =>
        isAmountText(line.text) &&
        hasVerticalRange(line) &&
        (line.left ?? 0) >= rate.right! &&
        Math.abs(getCenterY(line) - getCenterY(rate)) <= getHeight(rate),
    );
    return amountsOnSameRow.length >= 3;
  };
  return lines.filter((line) => !isItemTaxRate(line));
}
