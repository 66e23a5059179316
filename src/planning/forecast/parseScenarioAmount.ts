import { isAmount } from '@/src/ledger/money';

/** The amount of a purchase as somebody typed it, with dots, commas or blanks between the digits; null when it is none. */
export function parseScenarioAmount(text: string): number | null {
  const digits = text.replace(/[\s.,]/g, '');
  const amount = /^\d{1,13}$/.test(digits) ? Number(digits) : null;
  return isAmount(amount) ? amount : null;
}
