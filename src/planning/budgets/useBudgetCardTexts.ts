import { useAppTheme } from '@/src/design/appearance';
import { formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { isOverLimit, type PocketFigures } from './budgetUsage';

/** What a pocket's card says about its month. */
export function usePocketWords() {
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const money = (amount: number) => formatMoney(amount, language, 'VND');
  return (figures: PocketFigures) => {
    const { limit, spent, percent } = figures;
    return {
      remainingLabel: t('homeBudgetLeft'),
      remaining: spent === null ? '—' : money(Math.max(0, limit - spent)),
      percent: percent ?? 0,
      usedLabel: t('homeBudgetUsed', { percent: percent ?? '—', limit: money(limit) }),
      nearLabel: isOverLimit(figures) ? t('overLimit', { ns: 'budgets' }) : t('homeBudgetNear'),
    };
  };
}
