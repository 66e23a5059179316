import { normalizeReceiptLabel } from './normalizeReceiptLabel';

export const MAX_QUANTITY = 1_000_000;

/** The words in which goods are counted and weighed, in the form of `normalizeReceiptLabel`. */
export const receiptUnitWord =
  /^(?:goi|hop|cai|chai|lon|tui|vi|vien|ong|lo|hu|cap|bo|thung|ly|coc|phan|dia|suat|cay|qua|chiec|doi|tuyp|cuon|quyen|to|bat|binh|bao|can|khay|tam|lit|met|set|kg|g|gr|l|ml|m|pcs|pc|ea|box|pack|unit|dvt)$/;

/** A cell of the column for units of measure: "Hộp", "Chai". It stands beside names and is none. */
export function isUnitAlone(text: string): boolean {
  return receiptUnitWord.test(normalizeReceiptLabel(text));
}

const numberWithWord = /^(\d{1,4}(?:[.,]\d{1,3})?)\s*[-–]?\s*(\p{L}+)$/u;

/** The number in a text such as "2 chai", "1,5kg" or "3 - hộp", as it is written. */
export function quantityBeforeUnit(text: string): string | null {
  const [, number, word] = numberWithWord.exec(text.trim()) ?? [];
  return number && word && isUnitAlone(word) ? number : null;
}

/** "2 Viên x 1.200" counts pills: "2 x 1.200". */
export function withoutCountedUnit(text: string): string {
  return text.replace(/^(\d[\d.,]*)\s*(\p{L}+)(?=\s*[xX×*]\s*\d)/u, (counted, number, word) =>
    isUnitAlone(word) ? number : counted,
  );
}

export function isReceiptQuantityWithUnit(text: string): boolean {
  return quantityBeforeUnit(text) !== null;
}

/** "2", "1.5" and "1.500" may count goods; "100.000" is an amount. */
export function isReceiptQuantityText(text: string): boolean {
  const [, whole, fraction] = /^(\d+)(?:[.,](\d+))?$/.exec(text.trim()) ?? [];
  return whole !== undefined && !(fraction?.length === 3 && Number(whole) >= 100);
}

/** Digits with a decimal point or comma and nothing else, or none. */
export function readQuantity(text: string): number | null {
  const trimmed = text.trim();
  return /^\d+(?:[.,]\d+)?$/.test(trimmed) ? decimal(trimmed) : null;
}

export function decimal(digits: string): number {
  return Number(digits.replace(',', '.'));
}

export function isPossibleQuantity(quantity: number): boolean {
  return quantity > 0 && quantity <= MAX_QUANTITY;
}
