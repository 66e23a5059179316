import { isNumber } from './boxes';
import { normalizeReceiptLabel } from './labelForm';
import type { ReceiptOcrLine } from './reading';
import { cutLine } from './textLines';

/** "đ150.000": the currency mark before an amount that has its groups. */
const leadingCurrency = /(^|\s)[dđ₫](?=\d{1,3}(?:[.,]\d{3})+(?:[.,]00)?(?![\d.,]))/g;
/** "10.000 A": the letter of the tax rate behind an amount. */
const taxLetter = /(\d{1,3}(?:[.,]\d{3})+(?:[.,]00)?)\s?[ACEFHKNPTV]$/;

/** Takes off what tills print around amounts, and drops lines that hold nothing. */
export function cleanReceiptLines(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  return lines
    .map((line) => ({
      ...line,
      text: cutLine(line.text).replace(leadingCurrency, '$1').replace(taxLetter, '$1'),
    }))
    .filter((line) => line.text !== '' && !isDoubtfulSum(line));
}

/** "Cộng" is short enough to be read out of a smudge. */
function isDoubtfulSum({ text, confidence }: ReceiptOcrLine): boolean {
  return (
    isNumber(confidence) && confidence < 0.6 && /^cong\b(?!\s*tien\s*hang)/.test(normalizeReceiptLabel(text))
  );
}
