import { normalizeReceiptLabel } from './labelForm';
import { parseReceiptItemMoney } from './money';
import { textLines } from './textLines';

const discount = /^(?:discount|giam gia)$/;
const feeOrTax =
  /^(?:service(?: charge)?|phi (?:dich vu|giao hang|van chuyen)|shipping(?: fee| charge)?|delivery (?:fee|charge)|vat|tax|pb[ -]?1|(?:tien )?thue(?: gtgt)?)$/;

/** -1 for a discount, 1 for a fee or a tax, none for any other label. Percentages do not matter. */
export function receiptAdjustmentLabel(text: string): -1 | 1 | null {
  const label = normalizeReceiptLabel(text)
    .replace(/\(?\s*\d+(?:[.,]\d+)?\s*%\s*\)?/g, '')
    .replace(/\s*:\s*$/, '')
    .trim();
  if (discount.test(label)) return -1;
  return feeOrTax.test(label) ? 1 : null;
}

const labelAndAmount = /^(.*?)\s+(-?\d[\d., \u00a0]*(?:vnd|đ|d|₫)?)$/i;

/** Discounts, fees and taxes written in a text, summed up with their signs. */
export function observedReceiptAdjustments(rawText: string): number {
  let sum = 0;
  for (const line of textLines(rawText)) {
    const [, label, amount] = labelAndAmount.exec(line) ?? [];
    if (label === undefined || amount === undefined) continue;
    const sign = receiptAdjustmentLabel(label);
    const isNegative = amount.startsWith('-');
    // A discount may be printed with or without its minus; a fee below zero is a misreading.
    if (sign === null || (sign === 1 && isNegative)) continue;
    sum += sign * (parseReceiptItemMoney(isNegative ? amount.slice(1) : amount) ?? 0);
  }
  return sum;
}
