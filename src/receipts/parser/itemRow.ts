// Writes an item in the standard form, such as "Cà phê sữa 2 x 25000 | 50000".

export function formatItemRow(name: string, quantity: number, unitPrice: number, total: number): string {
  return `${name} ${quantity} x ${unitPrice} | ${total}`;
}

/** Writes 25000 as "25.000". The dot shows that the number is a price. */
export function formatWithDots(amount: number): string {
  return String(amount).replace(/\B(?=(?:\d{3})+$)/g, '.');
}

export function isItemRow(text: string): boolean {
  return /\s\d+(?:[.,]\d+)?\s*x\s*.*\|\s*\d/.test(text);
}

/** True if quantity × unit price equals the total, with a tolerance of 1 dong. */
export function matchesTotalExactly(quantity: number, unitPrice: number, total: number): boolean {
  return Math.abs(quantity * unitPrice - total) <= 1;
}

/** True if quantity × unit price is equal or close to the total. */
export function matchesTotal(quantity: number, unitPrice: number, total: number): boolean {
  if (matchesTotalExactly(quantity, unitPrice, total)) return true;
  const roundingStep = [1000, 500, 100].find((candidate) => total % candidate === 0);
  const isWeighed = !Number.isInteger(quantity) && roundingStep !== undefined;
  return isWeighed && Math.abs(quantity * unitPrice - total) <= roundingStep / 2 + 0.005 * unitPrice;
}
