import { isAmount } from '@/src/ledger/money';

/** Parses the amount of a purchase. Returns null if it is invalid. */
export function parseScenarioAmount(text: string): number | null {
  const amountDigits = text.replace(/[\s.,]/g, '');
  const amount = /^\d{1,13}$/.test(amountDigits) ? Number(amountDigits) : null;
  return isAmount(amount) ? amount : null;
}
