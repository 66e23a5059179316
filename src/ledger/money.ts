/** The highest amount of money that can be stored. */
export const MAX_MONEY = 9_000_000_000_000;

/** Whether the value is a valid balance or total. It can be negative. */
export function isMoney(value: unknown): value is number {
  return Number.isSafeInteger(value) && Math.abs(value as number) <= MAX_MONEY;
}

/** Whether the value is a valid amount of a transaction. It must be at least 1. */
export function isAmount(value: unknown): value is number {
  return isMoney(value) && value >= 1;
}

/** Parses a balance that the user has entered as digits. Returns null if it is invalid or too large. */
export function parseBalance(digits: string): number | null {
  const balance = /^\d+$/.test(digits) ? Number(digits) : null;
  return isMoney(balance) ? balance : null;
}

const vndFormatter = new Intl.NumberFormat('vi-VN', {
  style: 'currency',
  currency: 'VND',
  maximumFractionDigits: 0,
});

export function formatVnd(amount: number): string {
  return vndFormatter.format(amount);
}

/** Returns the sum of the amounts, or NaN if an amount is not an integer. */
export function calculateExactSum(amounts: number[]): number {
  if (!amounts.every(Number.isSafeInteger)) return Number.NaN;
  return Number(amounts.reduce((sum, amount) => sum + BigInt(amount), 0n));
}
