import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { isTextLarge } from '@/src/design/isTextLarge';
import { PaperCard } from '@/src/design/managementComponents';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { type BudgetUsage, calculateTotalUsage, isNearLimit, isOverLimit } from './budgetUsage';

interface BudgetsSummaryProps {
  budgets: BudgetUsage[];
  /** If this is false, dashes are shown instead of amounts. */
  areBudgetsLoaded: boolean;
}

/** Shows the total spending and the total limit of all budgets. */
export function BudgetsSummary({ budgets, areBudgetsLoaded }: BudgetsSummaryProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const formatAmount = (amount: number | null) =>
    areBudgetsLoaded && amount !== null ? formatMoney(amount, language, 'VND') : '—';
  const { limit, spent } = calculateTotalUsage(budgets);
  const usedFraction = limit > 0 && spent !== null ? Math.min(1, Math.max(0, spent / limit)) : 0;
  const budgetsNearLimit = budgets.filter(({ percent }) => isNearLimit(percent));
  const overLimitCount = budgetsNearLimit.filter(isOverLimit).length;
  const nearLimitCount = budgetsNearLimit.length - overLimitCount;
  return (
    <PaperCard style={styles.card}>
      <View style={styles.sums}>
        <View style={styles.sum}>
          <TandryText style={styles.caption}>Đã chi trong các túi</TandryText>
          <TandryText style={styles.amount}>{formatAmount(spent)}</TandryText>
        </View>
        <View style={[styles.sum, !isTextLarge() && styles.alignedRight]}>
          <TandryText style={styles.caption}>Tổng hạn mức</TandryText>
          <TandryText style={styles.amount}>{formatAmount(limit)}</TandryText>
        </View>
      </View>
      <View style={styles.track}>
        <View style={[styles.used, { width: `${Math.round(usedFraction * 100)}%` }]} />
      </View>
      {budgetsNearLimit.length > 0 ? (
        <View style={styles.warnings}>
          {nearLimitCount > 0 ? (
            <Chip tone="warning" label={`${nearLimitCount} túi sắp chạm hạn mức`} />
          ) : null}
          {overLimitCount > 0 ? <Chip tone="warning" label={`${overLimitCount} túi vượt hạn mức`} /> : null}
        </View>
      ) : null}
    </PaperCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 12, paddingVertical: 16, paddingHorizontal: 16 },
    sums: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 12 },
    sum: { gap: 2 },
    alignedRight: { alignItems: 'flex-end' },
    caption: { ...figmaType.bodySmall, color: colors.muted },
    amount: { ...figmaType.amountLarge, color: colors.text, fontVariant: ['tabular-nums'] },
    warnings: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    track: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: colors.elevated },
    used: { height: 8, borderRadius: 4, backgroundColor: colors.primary },
  });
