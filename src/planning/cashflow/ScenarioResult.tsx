import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatCalendarDate, formatSmallestUnits } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import type { CashflowScenarioResult } from './calculateCashflow';
import { Block, CardLine } from './cardKit';

interface ScenarioResultProps {
  result: CashflowScenarioResult;
  openingBalance: number;
}

/** What is left at the end of each day, with and without the purchase. */
export function ScenarioResult({ result, openingBalance }: ScenarioResultProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const { baseline, scenario, minimum, currency } = result;
  const money = (amount: number) => formatSmallestUnits(amount, language, currency);
  const lowest = scenario && Math.min(openingBalance, ...scenario.map(({ balance }) => balance));
  const balance = (amount: number) => (
    <TandryText style={[styles.balance, amount < 0 && styles.below]}>{money(amount)}</TandryText>
  );
  const figure = (name: string, amount: number) => (
    <View accessible accessibilityLiveRegion="polite" style={styles.figure}>
      <TandryText style={styles.name}>{name}</TandryText>
      <TandryText style={[styles.amount, amount < 0 && styles.below]}>{money(amount)}</TandryText>
    </View>
  );
  return (
    <Surface>
      <Block>
        {figure(t('minimum'), minimum)}
        {lowest === null ? null : figure(t('scenarioMinimum'), lowest)}
        <CardLine kind="note">{t('unknown')}</CardLine>
        <View>
          <View style={styles.row}>
            <View style={styles.day} />
            <TandryText style={styles.head}>{t('baseline')}</TandryText>
            {scenario ? <TandryText style={styles.head}>{t('scenario')}</TandryText> : null}
          </View>
          {baseline.map((entry, index) => (
            <View key={entry.day} accessible style={styles.row}>
              <TandryText style={styles.day}>{formatCalendarDate(entry.day, language)}</TandryText>
              {balance(entry.balance)}
              {scenario ? balance(scenario[index]!.balance) : null}
            </View>
          ))}
        </View>
      </Block>
    </Surface>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    figure: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    name: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
    amount: { ...figmaType.amountRow, color: colors.text },
    row: {
      flexDirection: 'row',
      gap: 8,
      paddingVertical: 6,
      borderBottomWidth: 1,
      borderColor: colors.border,
    },
    day: { ...figmaType.bodySmall, width: 76, color: colors.muted },
    head: { ...figmaType.captionStrong, flex: 1, color: colors.muted, textAlign: 'right' },
    balance: { ...figmaType.captionStrong, flex: 1, color: colors.text, textAlign: 'right' },
    below: { color: colors.expense },
  });
