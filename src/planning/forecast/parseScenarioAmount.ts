import { isAmount } from '@/src/ledger/money';

/** Parses the amount of a purchase. Dots, commas and spaces are ignored. Returns null if the amount is invalid. */
export function parseScenarioAmount(text: string): number | null {
  const digits = text.replace(/[\s.,]/g, '');
  const amount = /^\d{1,13}$/.test(digits) ? Number(digits) : null;
  return isAmount(amount) ? amount : null;
}
