import { formatMoney } from './format';
import type { Language } from './languages';
import { translator } from './translator';

export interface ReconciliationResult {
  /** The amount by which the wallet's balance was adjusted, or 0 if no adjustment was needed. */
  difference: number;
  /** The currency of the wallet, or VND if it is missing. */
  currency?: string;
  local: boolean;
  refreshFailed: boolean;
}

/** Returns the message that is shown after the user has compared a wallet with its bank statement. */
export function reconciliationNoticeCopy(result: ReconciliationResult, language: Language): string {
  const t = translator('reconciliation', language);
  const amount = formatMoney(Math.abs(result.difference), language, result.currency ?? 'VND');
  const adjustmentMessage = t(result.local ? 'adjustedLocal' : 'adjusted', { amount });
  const message = result.difference === 0 ? t('success') : adjustmentMessage;
  return result.refreshFailed ? message + t('refreshFailed') : message;
}
