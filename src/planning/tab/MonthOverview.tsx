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
import { calculateMonthTotals } from '@/src/ledger/guestPlanning';
import type { Budget } from '@/src/ledger/records';
import { useBudgets } from '@/src/sync/BudgetsProvider';
import { type BudgetWithUsage, useVndTransactions } from '../budgets/useBudgetUsage';
import { PlanningMessage } from './PlanningMessage';
import type { PlanningActions } from './usePlanningActions';

const alertPercents = [50, 80, 90, 100];

interface MonthOverviewProps {
  month: string;
  /** True if all transactions are loaded. */
  areTransactionsLoaded: boolean;
  budgets: BudgetWithUsage[];
  /** Translation keys that say why some amounts are missing. */
  errorMessageKeys: string[];
  formatAmount: (amount: number | null) => string;
  actions: PlanningActions;
}

/** Shows the month's income and expenses, and the usage of each budget. */
export function MonthOverview({
  month,
  areTransactionsLoaded,
  budgets,
  errorMessageKeys,
  formatAmount,
  actions,
}: MonthOverviewProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('planning');
  const { update } = useBudgets();
  const incomeAndExpenses = useMonthTotals(month);
  const formatTotal = (kind: 'income' | 'expense') =>
    formatAmount(areTransactionsLoaded && incomeAndExpenses ? incomeAndExpenses[kind] : null);

  const setAlertPercent = ({ id, version }: Budget, alertPercent: number) =>
    actions.run('month', () => update(id, { expectedVersion: version, alertPercent }), 'thresholdFailed');

  return (
    <View>
      <SectionHeader overline={language === 'vi' ? 'Tháng này' : 'This month'} title={t('overview')} />
      <Surface style={styles.card}>
        <TandryText style={styles.totals}>
          {t('incomeExpense', { income: formatTotal('income'), expense: formatTotal('expense') })}
        </TandryText>
        {errorMessageKeys.map((errorKey) => (
          <TandryText key={errorKey} style={styles.error}>
            {t(errorKey)}
          </TandryText>
        ))}
        {budgets.map(({ budget, limit, spent }) => {
          const thresholdText = t('threshold', { percent: budget.alertPercent });
          return (
            <View key={budget.id} style={styles.budget}>
              <ReceiptDivider />
              <TandryText style={styles.name}>{budget.name}</TandryText>
              <TandryText style={styles.amounts}>
                {t('budgetSummary', { planned: formatAmount(limit), actual: formatAmount(spent) })}
              </TandryText>
              <TandryText style={styles.threshold}>{thresholdText}</TandryText>
              <View
                accessibilityRole="radiogroup"
                accessibilityLabel={`${budget.name}: ${thresholdText}`}
                style={styles.chips}
              >
                {alertPercents.map((percent) => (
                  <ChoiceChip
                    key={percent}
                    label={`${percent}%`}
                    checked={percent === budget.alertPercent}
                    disabled={actions.busy !== null}
                    onPress={() => setAlertPercent(budget, percent)}
                  />
                ))}
              </View>
            </View>
          );
        })}
        <PlanningMessage messageKey={actions.messageKeyFor('month')} />
      </Surface>
    </View>
  );
}

/** Returns the month's income and expenses, or null if a record is invalid. */
function useMonthTotals(month: string) {
  const vndTransactions = useVndTransactions();
  return useMemo(() => {
    try {
      return calculateMonthTotals(vndTransactions, month);
    } catch {
      return null;
    }
  }, [vndTransactions, month]);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { marginTop: 12 },
    totals: { ...figmaType.bodyStrong, color: colors.text },
    error: { ...figmaType.bodySmall, marginTop: 8, color: colors.warning },
    budget: { marginTop: 14 },
    name: { ...figmaType.bodyStrong, marginTop: 14, color: colors.text },
    amounts: { ...figmaType.bodySmall, color: colors.text },
    threshold: { ...figmaType.bodySmall, marginTop: 8, color: colors.muted },
    chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  });
