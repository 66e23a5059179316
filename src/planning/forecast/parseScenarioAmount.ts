import { isAmount } from '@/src/ledger/money';

/** Parses the amount of a purchase. Returns null if it is invalid. */
export function parseScenarioAmount(text: string): number | null {
  const digits = text.replace(/[\s.,]/g, '');
  const amount = /^\d{1,13}$/.test(digits) ? Number(digits) : null;
  return isAmount(amount) ? amount : null;
}
