/** The ceiling of every stored amount, limit, balance and total, in whole units of its currency. */
export const MAX_MONEY = 9_000_000_000_000;

/** A balance or total: may be negative. */
export function isMoney(value: unknown): value is number {
  return Number.isSafeInteger(value) && Math.abs(value as number) <= MAX_MONEY;
}

/** An amount that a person enters: at least 1. */
export function isAmount(value: unknown): value is number {
  return isMoney(value) && value >= 1;
}

/** The balance that a field for money reports in bare digits; null when it is none, or too large to be kept. */
export function readBalance(digits: string): number | null {
  const balance = /^\d+$/.test(digits) ? Number(digits) : null;
  return isMoney(balance) ? balance : null;
}

const vnd = new Intl.NumberFormat('vi-VN', { style: 'currency', currency: 'VND', maximumFractionDigits: 0 });

export function formatVnd(amount: number): string {
  return vnd.format(amount);
}

/**
 * Exact also where the way there leaves the range of exact numbers. Ask `Number.isSafeInteger` about the result: it says
 * no when the sum is too large, or an amount was no whole number.
 */
export function exactSum(amounts: number[]): number {
  if (!amounts.every(Number.isSafeInteger)) return Number.NaN;
  return Number(amounts.reduce((sum, amount) => sum + BigInt(amount), 0n));
}
