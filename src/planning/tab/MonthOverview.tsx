import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { SectionHeader } from '@/src/design/SectionHeader';
import { Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { monthTotals } from '@/src/ledger/guestPlanning';
import type { Budget } from '@/src/ledger/records';
import { useBudgets } from '@/src/sync/BudgetsProvider';
import { type Pocket, useRecordsInDong } from '../budgets/useBudgetUsage';
import { PlanningMessage } from './PlanningMessage';
import type { PlanningSteps } from './usePlanningActions';

const thresholds = [50, 80, 90, 100];

interface MonthOverviewProps {
  month: string;
  /** All transactions are there. */
  historyKnown: boolean;
  pockets: Pocket[];
  /** Why some figures are missing, as keys of the planning texts. */
  gaps: string[];
  money: (amount: number | null) => string;
  steps: PlanningSteps;
}

/** What came in and went out in a month, and how each pocket did. */
export function MonthOverview({ month, historyKnown, pockets, gaps, money, steps }: MonthOverviewProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('planning');
  const { update } = useBudgets();
  const totals = useMonthTotals(month);
  const total = (kind: 'income' | 'expense') => money(historyKnown && totals ? totals[kind] : null);

  const remindAt = ({ id, version }: Budget, alertPercent: number) =>
    steps.take('month', () => update(id, { expectedVersion: version, alertPercent }), 'thresholdFailed');

  return (
    <View>
      <SectionHeader overline={language === 'vi' ? 'Tháng này' : 'This month'} title={t('overview')} />
      <Surface style={styles.card}>
        <TandryText style={styles.totals}>
          {t('incomeExpense', { income: total('income'), expense: total('expense') })}
        </TandryText>
        {gaps.map((gap) => (
          <TandryText key={gap} style={styles.gap}>
            {t(gap)}
          </TandryText>
        ))}
        {pockets.map(({ budget, limit, spent }) => {
          const threshold = t('threshold', { percent: budget.alertPercent });
          return (
            <View key={budget.id} style={styles.pocket}>
              <ReceiptDivider />
              <TandryText style={styles.name}>{budget.name}</TandryText>
              <TandryText style={styles.figures}>
                {t('budgetSummary', { planned: money(limit), actual: money(spent) })}
              </TandryText>
              <TandryText style={styles.threshold}>{threshold}</TandryText>
              <View
                accessibilityRole="radiogroup"
                accessibilityLabel={`${budget.name}: ${threshold}`}
                style={styles.chips}
              >
                {thresholds.map((percent) => (
                  <ChoiceChip
                    key={percent}
                    label={`${percent}%`}
                    checked={percent === budget.alertPercent}
                    disabled={steps.busy !== null}
                    onPress={() => remindAt(budget, percent)}
                  />
                ))}
              </View>
            </View>
          );
        })}
        <PlanningMessage text={steps.endingIn('month')} />
      </Surface>
    </View>
  );
}

/** Null where a damaged record makes it impossible to tell: that costs the totals, not the page. */
function useMonthTotals(month: string) {
  const records = useRecordsInDong();
  return useMemo(() => {
    try {
      return monthTotals(records, month);
    } catch {
      return null;
    }
  }, [records, month]);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { marginTop: 12 },
    totals: { ...figmaType.bodyStrong, color: colors.text },
    gap: { ...figmaType.bodySmall, marginTop: 8, color: colors.warning },
    pocket: { marginTop: 14 },
    name: { ...figmaType.bodyStrong, marginTop: 14, color: colors.text },
    figures: { ...figmaType.bodySmall, color: colors.text },
    threshold: { ...figmaType.bodySmall, marginTop: 8, color: colors.muted },
    chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  });
