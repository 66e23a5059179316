import { normalizeReceiptLabel } from './normalizeReceiptLabel';

export const MAX_QUANTITY = 1_000_000;

/** Matches units of measure in lower case and without accents, such as "hop" (box). */
export const receiptUnitWord =
  /^(?:goi|hop|cai|chai|lon|tui|vi|vien|ong|lo|hu|cap|bo|thung|ly|coc|phan|dia|suat|cay|qua|chiec|doi|tuyp|cuon|quyen|to|bat|binh|bao|can|khay|tam|lit|met|set|kg|g|gr|l|ml|m|pcs|pc|ea|box|pack|unit|dvt)$/;

/** True if the text is only a unit of measure, such as "Hộp" (box) or "Chai" (bottle). */
export function isUnitOfMeasure(text: string): boolean {
  return receiptUnitWord.test(normalizeReceiptLabel(text));
}

const numberAndWord = /^(\d{1,4}(?:[.,]\d{1,3})?)\s*[-–]?\s*(\p{L}+)$/u;

/** Returns the number from a text such as "2 chai" (2 bottles), or null if no unit of measure follows. */
export function findQuantityBeforeUnit(text: string): string | null {
  const [, number, word] = numberAndWord.exec(text.trim()) ?? [];
  return number && word && isUnitOfMeasure(word) ? number : null;
}

/** Turns "2 Viên x 1.200" (2 pills) into "2 x 1.200". */
export function removeUnitAfterQuantity(text: string): string {
  return text.replace(/^(\d[\d.,]*)\s*(\p{L}+)(?=\s*[xX×*]\s*\d)/u, (match, number, word) =>
    isUnitOfMeasure(word) ? number : match,
  );
}

export function isReceiptQuantityWithUnit(text: string): boolean {
  return findQuantityBeforeUnit(text) !== null;
}

/** True if the text can be a quantity, such as "2" or "1.5", and not an amount such as "100.000". */
export function isReceiptQuantityText(text: string): boolean {
  const [, whole, fraction] = /^(\d+)(?:[.,](\d+))?$/.exec(text.trim()) ?? [];
  return whole !== undefined && !(fraction?.length === 3 && Number(whole) >= 100);
}

/** Returns the number, or null if the text contains anything else. */
export function parseQuantity(text: string): number | null {
  const trimmedText = text.trim();
  return /^\d+(?:[.,]\d+)?$/.test(trimmedText) ? parseDecimal(trimmedText) : null;
}

export function parseDecimal(digits: string): number {
  return Number(digits.replace(',', '.'));
}

export function isValidQuantity(quantity: number): boolean {
  return quantity > 0 && quantity <= MAX_QUANTITY;
}
