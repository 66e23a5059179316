import { formatMoney } from './format';
import type { Language } from './languages';
import { translator } from './translator';

/** What a finished reconciliation tells the person. `difference` is the adjustment that it made, in dong. */
export function reconciliationNoticeCopy(
  result: { difference: number; local: boolean; refreshFailed: boolean },
  language: Language,
): string {
  const t = translator('reconciliation', language);
  const amount = formatMoney(Math.abs(result.difference), language, 'VND');
  const adjusted = t(result.local ? 'adjustedLocal' : 'adjusted', { amount });
  const outcome = result.difference === 0 ? t('success') : adjusted;
  return result.refreshFailed ? outcome + t('refreshFailed') : outcome;
}
