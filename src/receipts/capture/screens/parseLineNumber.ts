/** A quantity or an amount of money as somebody typed it; null: not one yet. */
export function parseLineNumber(text: string, decimal: boolean): number | null {
  const typed = text.trim();
  if (decimal) {
    const quantity = /^\d+(?:[.,]\d{1,3})?$/.test(typed) ? Number(typed.replace(',', '.')) : 0;
    return quantity > 0 ? quantity : null;
  }
  if (!/^\d{1,3}(?:[.,\s]?\d{3})*$/.test(typed)) return null;
  const money = Number(typed.replace(/\D/g, ''));
  return Number.isSafeInteger(money) ? money : null;
}
