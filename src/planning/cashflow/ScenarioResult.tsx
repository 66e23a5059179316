import { useRef } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { isTextLarge } from '@/src/design/isTextLarge';
import type { MobileColors } from '@/src/design/palettes';
import { Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatCalendarDate, formatSmallestUnits } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import type { CashflowScenarioResult } from './calculateCashflow';
import { Block, CardLine } from './components';

interface ScenarioResultProps {
  result: CashflowScenarioResult;
  openingBalance: number;
  /** Called once, with the place of the result on its page. */
  onAppear: (y: number) => void;
}

/** What is left at the end of each day, with and without the purchase. */
export function ScenarioResult({ result, openingBalance, onAppear }: ScenarioResultProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const appeared = useRef(false);
  const { baseline, scenario, minimum, currency } = result;
  const money = (amount: number) => formatSmallestUnits(amount, language, currency);
  const lowest = scenario && Math.min(openingBalance, ...scenario.map(({ balance }) => balance));
  const large = isTextLarge();

  const appear = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!appeared.current) onAppear(nativeEvent.layout.y);
    appeared.current = true;
  };
  const figure = (name: string, amount: number) => (
    <View accessible accessibilityLiveRegion="polite" style={[styles.figure, large && styles.stacked]}>
      <TandryText style={[styles.name, large && styles.whole]}>{name}</TandryText>
      <TandryText style={[styles.amount, amount < 0 && styles.below]}>{money(amount)}</TandryText>
    </View>
  );
  const columns = [
    { name: t('baseline'), days: baseline },
    ...(scenario ? [{ name: t('scenario'), days: scenario }] : []),
  ];
  return (
    <View onLayout={appear} style={styles.result}>
      <Surface>
        <Block>
          {figure(t('minimum'), minimum)}
          {lowest === null ? null : figure(t('scenarioMinimum'), lowest)}
          <CardLine kind="note">{t('unknown')}</CardLine>
          <View>
            {large ? null : (
              <View style={styles.row}>
                <View style={styles.day} />
                {columns.map(({ name }) => (
                  <TandryText key={name} style={styles.head}>
                    {name}
                  </TandryText>
                ))}
              </View>
            )}
            {baseline.map(({ day }, index) => (
              <View key={day} accessible style={[styles.row, large && styles.stacked]}>
                <TandryText style={[styles.day, large && styles.whole]}>
                  {formatCalendarDate(day, language)}
                </TandryText>
                {columns.map(({ name, days }) => {
                  const { balance } = days[index]!;
                  return (
                    <TandryText
                      key={name}
                      style={[styles.balance, large && styles.whole, balance < 0 && styles.below]}
                    >
                      {large ? `${name}: ${money(balance)}` : money(balance)}
                    </TandryText>
                  );
                })}
              </View>
            ))}
          </View>
        </Block>
      </Surface>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    result: { paddingTop: 16 },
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

    // In large letters, one below the other.
    stacked: { flexDirection: 'column', alignItems: 'stretch', gap: 2 },
    whole: { flex: 0, width: 'auto', textAlign: 'left' },
  });
