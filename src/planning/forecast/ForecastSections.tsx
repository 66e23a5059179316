/*
 * Draws the cards of a ready forecast, from the expected balance at the top to the notes at the
 * bottom. Each section takes the same `forecast` and `texts`: the first holds the numbers, the
 * second turns them into translated text. The sections keep no state and calculate little beyond
 * font sizes, signs and bar scales. The hero and the tiles estimate their free width themselves,
 * so that long amounts stay on one line.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { getContentWidth } from '@/src/design/contentWidth';
import { fitFontSize } from '@/src/design/fitFontSize';
import { PaperCard } from '@/src/design/managementComponents';
import { Notice } from '@/src/design/Notice';
import { Overline } from '@/src/design/Overline';
import { ProgressBar } from '@/src/design/ProgressBar';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { DarkPanel, getDarkPanelContentWidth } from './DarkPanel';
import { ForecastChart } from './ForecastChart';
import { forecastStatus, type MonthForecast, spendingPace } from './monthForecast';
import type { ForecastTexts } from './useForecastTexts';

interface SectionProps {
  forecast: MonthForecast;
  texts: ForecastTexts;
}

/** Shows the expected balance at the end of the month. */
export function ForecastHero({ forecast, texts }: SectionProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const { t, formatAmount, formatDay } = texts;
  const amount = formatAmount(forecast.expected);
  const balanceRangeText = texts.describeRange(forecast);
  // React Native multiplies font sizes by `fontScale`, so the width is divided by it first. For
  // example, 300 points at a scale of 1.5 leave room for text that is 200 points wide before
  // scaling.
  const availableWidth = getDarkPanelContentWidth(getContentWidth(width)) / fontScale;
  return (
    <DarkPanel art="monthCloseScene">
      <TandryText style={styles.heroLabel}>
        {t('expectedEnd', { day: formatDay(forecast.endDay) }).toUpperCase()}
      </TandryText>
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[
          styles.heroAmount,
          { fontSize: fitFontSize(amount, figmaType.amountHero.fontSize, availableWidth) },
        ]}
      >
        {amount}
      </TandryText>
      {balanceRangeText ? <TandryText style={styles.heroRange}>{balanceRangeText}</TandryText> : null}
      <Chip {...texts.describeStatus(forecast)} style={styles.heroChip} />
    </DarkPanel>
  );
}

/** Shows a warning if the balance may become negative. */
export function RiskNotice({ forecast, texts }: SectionProps) {
  const { t, formatAmount, formatDay } = texts;
  // Any status other than `ok` carries a day, which the title uses. The body names the day with
  // the lowest balance, which can be a different one: a balance can go below zero on the 15th and
  // keep falling until the 31st.
  const status = forecastStatus(forecast);
  if (status.kind === 'ok') return null;
  const { expected, day: lowestDay } = forecast.lowest;
  return (
    <Notice
      tone="warning"
      title={t('riskDay', { day: formatDay(status.day) })}
      body={t('riskLowest', { amount: formatAmount(expected), day: formatDay(lowestDay) })}
    />
  );
}

/**
 * `scenario` is the forecast that includes the planned purchase, or null when there is none. With
 * `hidden`, the card shows a text in place of the chart, so neither the curve nor its amount
 * labels are drawn.
 */
interface ChartCardProps extends SectionProps {
  scenario: MonthForecast | null;
  hidden: boolean;
}

export function ChartCard({ forecast, scenario, hidden, texts }: ChartCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, formatAmount, formatDay } = texts;
  // Without a scenario, the optional chaining passes undefined for its path and its risk day. With
  // one, `negativeDay` is preferred, and `riskDay` is used only if the first is null or undefined.
  return (
    <PaperCard style={styles.card}>
      <TandryText style={styles.cardTitle}>{t('chartLabel')}</TandryText>
      {hidden ? (
        <TandryText style={styles.caption}>{t('hidden')}</TandryText>
      ) : (
        <ForecastChart
          path={forecast.path}
          scenarioPath={scenario?.path}
          height={132}
          label={t('chartLabel')}
          todayLabel={t('today')}
          formatDay={formatDay}
          lowestLabel={(date) => t('lowestDay', { day: formatDay(date) })}
          riskLabel={(date) => t('zeroDay', { day: formatDay(date), zero: formatAmount(0) })}
          scenarioRiskDay={scenario?.negativeDay ?? scenario?.riskDay}
          legend={{
            forecast: t('legendForecast'),
            range: t('legendRange'),
            scenario: t('legendScenario'),
          }}
          dayLabel={(point) =>
            t('chartDay', { day: formatDay(point.day), amount: formatAmount(point.expected) })
          }
        />
      )}
    </PaperCard>
  );
}

export function ForecastTiles({ forecast, texts }: SectionProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, formatAmount, formatDay } = texts;
  const { balanceNow, lowest, remainingIncome, remainingExpense } = forecast;
  // The amount 0 has no plus or minus sign.
  const formatWithSign = (sign: '+' | '−', amount: number) => (amount > 0 ? sign : '') + formatAmount(amount);
  return (
    <View style={styles.tiles}>
      <AmountTile label={t('balanceNow')} value={formatAmount(balanceNow)} />
      <AmountTile
        label={t('lowestLabel')}
        value={formatAmount(lowest.expected)}
        tone={lowest.expected < 0 ? 'expense' : undefined}
        note={formatDay(lowest.day)}
      />
      <AmountTile label={t('incomeLeft')} value={formatWithSign('+', remainingIncome)} tone="income" />
      <AmountTile label={t('expenseLeft')} value={formatWithSign('−', remainingExpense)} tone="expense" />
    </View>
  );
}

interface AmountTileProps {
  label: string;
  value: string;
  /**
   * The tone is also used as a key of the color palette, so a new tone needs a color of the same
   * name.
   */
  tone?: 'income' | 'expense';
  note?: string;
}

function AmountTile({ label, value, tone, note }: AmountTileProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  // Assumes two tiles in each row. With a content width of 360, a tile gets (360 − 12) / 2 = 174,
  // and 146 remain after 14 of padding on both sides. A change to the number of columns must also
  // change this formula.
  const availableWidth = ((getContentWidth(width) - tileGap) / 2 - 2 * tilePadding) / fontScale;
  const fontSize = fitFontSize(value, figmaType.amountPocket.fontSize, availableWidth);
  return (
    <PaperCard style={styles.tile}>
      <TandryText style={styles.caption}>{label}</TandryText>
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[styles.tileValue, { fontSize, color: colors[tone ?? 'text'] }]}
      >
        {value}
      </TandryText>
      {note ? <TandryText style={styles.caption}>{note}</TandryText> : null}
    </PaperCard>
  );
}

/** Shows this month's spending, and compares it with earlier months. */
export function SpendingCard({ forecast, texts }: SectionProps) {
  const { styles, theme } = useMobileStyles(makeStyles);
  const { t, formatAmount } = texts;
  const { spentSoFar, typicalSpentSoFar } = forecast;
  const spentRow = <AmountRow label={t('spentToDay')} value={formatAmount(spentSoFar)} />;
  // Null means that there is no typical amount to compare with, so only the spent amount is shown.
  // A typical amount of 0 is a real value and continues below.
  if (typicalSpentSoFar === null) return <PaperCard style={styles.card}>{spentRow}</PaperCard>;
  // Both bars share this maximum, so their lengths can be compared. With 300,000 spent and 400,000
  // typical, both are measured against 400,000. The 1 keeps the maximum above zero when both
  // amounts are 0.
  const maxBarAmount = Math.max(1, spentSoFar, typicalSpentSoFar);
  // Can be null even if a typical amount exists. The bars then stay, and only the sentence below
  // them is left out.
  const spendingDifferencePercent = spendingPace(forecast);
  return (
    <PaperCard style={styles.card}>
      <Overline muted={false}>{t('spendingTitle')}</Overline>
      {spentRow}
      <ProgressBar value={spentSoFar} max={maxBarAmount} color="expense" />
      <AmountRow label={t('typicalToDay')} value={formatAmount(typicalSpentSoFar)} />
      {/* The color `pocketBlue` is hard to see in the dark theme. */}
      <ProgressBar
        value={typicalSpentSoFar}
        max={maxBarAmount}
        color={theme === 'dark' ? 'info' : 'pocketBlue'}
      />
      {spendingDifferencePercent === null ? null : (
        <TandryText style={styles.caption}>
          {t(getPaceMessageKey(spendingDifferencePercent), { percent: Math.abs(spendingDifferencePercent) })}
        </TandryText>
      )}
    </PaperCard>
  );
}

/**
 * Differences below 5 percent in either direction count as the same pace: 4 and −4 give
 * `paceSame`, 5 gives `paceFaster` and −5 gives `paceSlower`. The key already tells the direction,
 * so the caller passes the percentage without its sign.
 */
const getPaceMessageKey = (pace: number): string =>
  Math.abs(pace) < 5 ? 'paceSame' : pace > 0 ? 'paceFaster' : 'paceSlower';

/**
 * The value may take at most 55% of the row and shrinks its text if it needs more, so a long
 * amount can't push the label out.
 */
function AmountRow({ label, value }: { label: string; value: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.amountRow}>
      <TandryText style={[styles.caption, styles.rowLabel]}>{label}</TandryText>
      <TandryText numberOfLines={1} adjustsFontSizeToFit style={styles.rowValue}>
        {value}
      </TandryText>
    </View>
  );
}

/** Explains how the forecast was calculated, and how reliable it is. */
export function ForecastFooter({ forecast, texts: { t } }: SectionProps) {
  const { styles } = useMobileStyles(makeStyles);
  // A forecast based on a single month gets an extra line about its low confidence.
  const { monthsUsed } = forecast;
  return (
    <View style={styles.footer}>
      <TandryText style={styles.caption}>{t('method', { count: monthsUsed })}</TandryText>
      {monthsUsed === 1 ? <TandryText style={styles.caption}>{t('lowConfidence')}</TandryText> : null}
      <TandryText style={styles.caption}>{t('disclaimer')}</TandryText>
    </View>
  );
}

/**
 * These two values are used both in the styles and in the width formula of `AmountTile`. Change
 * them here, so that the calculated font size still matches the layout.
 */
const tileGap = 12;
const tilePadding = 14;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    cardTitle: { ...figmaType.bodyStrong, color: colors.text },
    card: { gap: 10, paddingVertical: 16, paddingHorizontal: 16 },

    heroLabel: { ...figmaType.captionStrong, color: colors.onCamera },
    heroAmount: { ...figmaType.amountHero, color: colors.onCamera, fontVariant: ['tabular-nums'] },
    heroRange: { ...figmaType.bodySmall, color: colors.onCamera },
    heroChip: { marginTop: 6 },

    tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: tileGap },
    tile: { flexGrow: 1, flexBasis: '40%', gap: 2, paddingVertical: 12, paddingHorizontal: tilePadding },
    tileValue: { ...figmaType.amountPocket, fontVariant: ['tabular-nums'] },

    amountRow: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    rowLabel: { flex: 1 },
    rowValue: {
      ...figmaType.bodyStrong,
      maxWidth: '55%',
      color: colors.text,
      fontVariant: ['tabular-nums'],
    },

    footer: { gap: 8 },
  });
