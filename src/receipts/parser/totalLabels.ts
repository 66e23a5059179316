import { isReceiptMetadata } from './labels';
import { memoizeByText } from './memoizeByText';
import { noisyReceiptSummaryRole } from './misreadTotalLabels';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';
import { amountToPayWords, receiptTotalRole, type TotalRole } from './totalRole';

const totalPatterns = [
  // Matches misread or incomplete labels of totals, such as "Tota/".
  /^cong(?=\s*(?:[:|]\s*)?(?:\d|$))|^t[06b]ng\b|^(?:teng cong|tng tien|t[.]tien)\b|^tota[/l][^a-z]/,
  // Matches labels of totals and of the amount to pay.
  /tong\s*(cong|tien|thanh\s*toan)?|tng\s*cng|cong\s*tien\s*hang|so\s*tien\s*(thanh\s*toan|phai\s*tra)|can\s*(?:thanh\s*toan|tra)|thanh\s*toan|phai\s*tra/,
  /grand\s*total|round(?:ed|\s*d)\s*total|total\s*due|amount\s*due|^total\b|^due$/,
  /^(?:so tien|thu khach|bill total|(?:amount )?to pay|amount payable)\b/,
];

/** Patterns for lines that contain a word for a total, but don't show the amount to pay. */
const excludedPatterns = [
  // Matches instructions such as "Quét mã QR để thanh toán" (scan the QR code to pay).
  /\b(?:khi|de(?! nghi)|quet|qr|kiem tra)\b.*(?:thanh\s*toan|tong\b)/,
  // Matches due dates, such as "Hạn thanh toán 25/10/2026".
  /\b(?:han|ngay|ky) thanh toan\b/,
  /hinh\s*thuc|phuong\s*thuc|payment\s*method|\b(?:dt|dien\s*thoai|phone|hotline|tel)\b/,
  /subtotal|tam\s*tinh|total\s*item|\b(?:qty|0ty)\b|so\s*luong/,
];

/** Returns which total a label names, or 0 if the text is not the label of a total. */
export const getTotalLabelRole = memoizeByText((text): TotalRole => {
  const normalizedText = normalizeReceiptLabel(text);
  const hasTotalWords =
    totalPatterns.some((pattern) => pattern.test(normalizedText)) || noisyReceiptSummaryRole(text) !== null;
  if (
    !hasTotalWords ||
    excludedPatterns.some((pattern) => pattern.test(normalizedText)) ||
    isReceiptMetadata(text)
  )
    return 0;
  return receiptTotalRole(text);
});

/** Matches labels that can name a total, a column or a remaining debt. */
const ambiguousTotalLabel = /^(?:(?:thanh tien|con lai|thuc (?:tra|nhan))\b|thu$)/;

/** True if the label can name the amount to pay. */
export const isPossibleTotalLabel = memoizeByText(
  (label) => ambiguousTotalLabel.test(normalizeReceiptLabel(label)) || getTotalLabelRole(label) > 0,
);

/** True if the label clearly names the amount to pay. */
export function hasAmountToPayWords(text: string): boolean {
  return amountToPayWords.test(normalizeReceiptLabel(text));
}

/** True if the label is "Amount due" or similar. */
export function isAmountDueLabel(text: string): boolean {
  return /^(?:total\s*due|amount\s*due|due)$/.test(normalizeReceiptLabel(text));
}

/** Matches a misread "Total" up to the colon, such as "Tota/ (3 items):". */
const misreadTotal = /^tota[l/]\s*[-(][^:]*:/i;

/** Corrects a misread "Total", and removes remarks in parentheses. */
export function cleanTotalLabel(text: string): string {
  return text.replace(misreadTotal, 'Total:').replace(/\([^()]*\)/g, ' ');
}
