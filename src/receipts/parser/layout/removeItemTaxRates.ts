import { hasRows, heightOf, isNumber, middleOf } from '../boxes';
import { isMoneyCell } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../receiptTypes';

const taxRate = /^\(?(?:vat|gtgt|thue(?: (?:suat|gtgt|vat))*) ?:? ?\d{1,2} ?%\)?$/;

/**
 * Supermarkets print "VAT8%  35.000  2  70.000" below each name. Beside so many numbers the rate is no tax that closes
 * the list of goods: it goes.
 */
export function withoutItemTaxRates(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const isItemRate = (rate: ReceiptOcrLine) => {
    if (!taxRate.test(normalizeReceiptLabel(rate.text)) || !hasRows(rate) || !isNumber(rate.right))
      return false;
    const numbers = lines.filter(
      (line) =>
        isMoneyCell(line.text) &&
        hasRows(line) &&
        (line.left ?? 0) >= rate.right! &&
        Math.abs(middleOf(line) - middleOf(rate)) <= heightOf(rate),
    );
    return numbers.length >= 3;
  };
  return lines.filter((line) => !isItemRate(line));
}
