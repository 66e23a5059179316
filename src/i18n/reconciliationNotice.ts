import { formatMoney } from './format';
import type { Language } from './languages';
import { translator } from './translator';

export interface ReconciliationResult {
  /** By how much the wallet's balance was adjusted, or 0 if it was correct. */
  difference: number;
  /** The currency of the wallet. The default is VND. */
  currency?: string;
  local: boolean;
  refreshFailed: boolean;
}

/** Returns the message for a user who has compared a wallet with its bank statement. */
export function reconciliationNoticeCopy(result: ReconciliationResult, language: Language): string {
  const t = translator('reconciliation', language);
  const amount = formatMoney(Math.abs(result.difference), language, result.currency ?? 'VND');
  const adjustmentMessage = t(result.local ? 'adjustedLocal' : 'adjusted', { amount });
  const message = result.difference === 0 ? t('success') : adjustmentMessage;
  return result.refreshFailed ? message + t('refreshFailed') : message;
}
