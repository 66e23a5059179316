/** Parses a quantity or an amount that the user has typed. Returns null if the text is invalid. */
export function parseLineNumber(text: string, allowDecimals: boolean): number | null {
  const trimmedText = text.trim();
  if (allowDecimals) {
    const quantity = /^\d+(?:[.,]\d{1,3})?$/.test(trimmedText) ? Number(trimmedText.replace(',', '.')) : 0;
    return quantity > 0 ? quantity : null;
  }
  if (!/^\d{1,3}(?:[.,\s]?\d{3})*$/.test(trimmedText)) return null;
  const amount = Number(trimmedText.replace(/\D/g, ''));
  return Number.isSafeInteger(amount) ? amount : null;
}
