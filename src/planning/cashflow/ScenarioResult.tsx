import { useRef } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { isTextLarge } from '@/src/design/isTextLarge';
import type { MobileColors } from '@/src/design/palettes';
import { Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatAmountInSmallestUnits, formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import type { CashflowScenarioResult } from './calculateCashflow';
import { CardLine, VerticalGroup } from './components';

interface ScenarioResultProps {
  result: CashflowScenarioResult;
  openingBalance: number;
  /** Called with the vertical position of the result on the screen. */
  onAppear: (y: number) => void;
}

/** Shows the calculated balance for each day, with and without the planned purchase. */
export function ScenarioResult({ result, openingBalance, onAppear }: ScenarioResultProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const hasAppeared = useRef(false);
  const { baseline, scenario, minimum, currency } = result;
  const formatAmount = (amount: number) => formatAmountInSmallestUnits(amount, language, currency);
  const lowestBalanceWithPurchase =
    scenario && Math.min(openingBalance, ...scenario.map(({ balance }) => balance));
  const hasLargeText = isTextLarge();

  const handleLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!hasAppeared.current) onAppear(nativeEvent.layout.y);
    hasAppeared.current = true;
  };
  const renderAmount = (name: string, amount: number) => (
    <View
      accessible
      accessibilityLiveRegion="polite"
      style={[styles.amountRow, hasLargeText && styles.stacked]}
    >
      <TandryText style={[styles.name, hasLargeText && styles.fullWidth]}>{name}</TandryText>
      <TandryText style={[styles.amount, amount < 0 && styles.negative]}>{formatAmount(amount)}</TandryText>
    </View>
  );
  const balanceColumns = [
    { name: t('baseline'), days: baseline },
    ...(scenario ? [{ name: t('scenario'), days: scenario }] : []),
  ];
  return (
    <View onLayout={handleLayout} style={styles.result}>
      <Surface>
        <VerticalGroup>
          {renderAmount(t('minimum'), minimum)}
          {lowestBalanceWithPurchase === null
            ? null
            : renderAmount(t('scenarioMinimum'), lowestBalanceWithPurchase)}
          <CardLine kind="note">{t('unknown')}</CardLine>
          <View>
            {hasLargeText ? null : (
              <View style={styles.row}>
                <View style={styles.day} />
                {balanceColumns.map(({ name }) => (
                  <TandryText key={name} style={styles.columnTitle}>
                    {name}
                  </TandryText>
                ))}
              </View>
            )}
            {baseline.map(({ day }, index) => (
              <View key={day} accessible style={[styles.row, hasLargeText && styles.stacked]}>
                <TandryText style={[styles.day, hasLargeText && styles.fullWidth]}>
                  {formatCalendarDate(day, language)}
                </TandryText>
                {balanceColumns.map(({ name, days }) => {
                  const { balance } = days[index]!;
                  return (
                    <TandryText
                      key={name}
                      style={[
                        styles.balance,
                        hasLargeText && styles.fullWidth,
                        balance < 0 && styles.negative,
                      ]}
                    >
                      {hasLargeText ? `${name}: ${formatAmount(balance)}` : formatAmount(balance)}
                    </TandryText>
                  );
                })}
              </View>
            ))}
          </View>
        </VerticalGroup>
      </Surface>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    result: { paddingTop: 16 },
    amountRow: { flexDirection: 'row', alignItems: 'center', gap: 12 },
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
    columnTitle: { ...figmaType.captionStrong, flex: 1, color: colors.muted, textAlign: 'right' },
    balance: { ...figmaType.captionStrong, flex: 1, color: colors.text, textAlign: 'right' },
    negative: { color: colors.expense },

    // If the text is large, the columns are placed below each other.
    stacked: { flexDirection: 'column', alignItems: 'stretch', gap: 2 },
    fullWidth: { flex: 0, width: 'auto', textAlign: 'left' },
  });
