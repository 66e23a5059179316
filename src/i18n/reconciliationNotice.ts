import { formatMoney } from './format';
import type { Language } from './languages';
import { translator } from './translator';

export interface ReconciliationResult {
  /** The adjustment that it made. */
  difference: number;
  /** Of the wallet; dong unless given. */
  currency?: string;
  local: boolean;
  refreshFailed: boolean;
}

/** What a finished reconciliation tells the person. */
export function reconciliationNoticeCopy(result: ReconciliationResult, language: Language): string {
  const t = translator('reconciliation', language);
  const amount = formatMoney(Math.abs(result.difference), language, result.currency ?? 'VND');
  const adjusted = t(result.local ? 'adjustedLocal' : 'adjusted', { amount });
  const outcome = result.difference === 0 ? t('success') : adjusted;
  return result.refreshFailed ? outcome + t('refreshFailed') : outcome;
}
