import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { SectionHeader } from '@/src/design/SectionHeader';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { budgetMethods } from '@/src/ledger/guestFinance';
import type { EditableMonthPlan } from '../plan/monthPlan';
import { PlanningMessage } from './PlanningMessage';
import type { PlanningActions } from './usePlanningActions';

export function BudgetMethodPicker({
  monthPlan,
  actions,
}: {
  monthPlan: EditableMonthPlan;
  actions: PlanningActions;
}) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('planning');
  const { plan, setMethod } = monthPlan;
  return (
    <View>
      <SectionHeader overline={language === 'vi' ? 'Phương pháp' : 'Method'} title={t('method')} />
      <View accessibilityRole="radiogroup" accessibilityLabel={t('method')} style={styles.chips}>
        {budgetMethods.map((method) => (
          <ChoiceChip
            key={method}
            label={t(method)}
            checked={method === plan?.method}
            disabled={actions.busy !== null || !plan}
            onPress={() => actions.run('method', () => setMethod(method), 'methodFailed')}
          />
        ))}
      </View>
      <PlanningMessage messageKey={actions.messageKeyFor('method')} />
      <TandryText style={styles.help}>{t('methodHelp')}</TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8, marginTop: 6 },
    help: { ...figmaType.bodySmall, marginTop: 6, color: colors.muted },
  });
