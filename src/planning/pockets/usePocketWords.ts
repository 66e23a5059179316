import { useAppTheme } from '@/src/design/appearance';
import { formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import type { PocketFigures } from './pocketFigures';

/** What a pocket's card says about its month. */
export function usePocketWords() {
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const money = (amount: number) => formatMoney(amount, language, 'VND');
  return ({ limit, spent, percent }: PocketFigures) => ({
    remainingLabel: t('homeBudgetLeft'),
    remaining: spent === null ? '—' : money(Math.max(0, limit - spent)),
    percent,
    usedLabel: t('homeBudgetUsed', { percent, limit: money(limit) }),
    nearLabel: t('homeBudgetNear'),
  });
}
