import { useAppTheme } from '@/src/design/appearance';
import { formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { type BudgetUsage, isOverLimit } from './budgetUsage';

/** Returns a function that creates the texts on a budget's card. */
export function useBudgetCardTexts() {
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const formatAmount = (amount: number) => formatMoney(amount, language, 'VND');
  return (usage: BudgetUsage) => {
    const { limit, spent, percent } = usage;
    return {
      remainingLabel: t('homeBudgetLeft'),
      remaining: spent === null ? '—' : formatAmount(Math.max(0, limit - spent)),
      percent: percent ?? 0,
      usedLabel: t('homeBudgetUsed', { percent: percent ?? '—', limit: formatAmount(limit) }),
      nearLabel: isOverLimit(usage) ? t('overLimit', { ns: 'budgets' }) : t('homeBudgetNear'),
    };
  };
}
