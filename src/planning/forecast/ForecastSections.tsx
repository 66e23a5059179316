import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { columnWidth } from '@/src/design/contentWidth';
import { fitFontSize } from '@/src/design/fitFontSize';
import { PaperCard } from '@/src/design/managementComponents';
import { Notice } from '@/src/design/Notice';
import { Overline } from '@/src/design/Overline';
import { ProgressBar } from '@/src/design/ProgressBar';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { DarkBlock, darkBlockRoom } from './DarkPanel';
import { ForecastChart } from './ForecastChart';
import { forecastStatus, type MonthForecast, spendingPace } from './monthForecast';
import type { ForecastWords } from './useForecastTexts';

interface ReportProps {
  forecast: MonthForecast;
  words: ForecastWords;
}

/** Where the month ends, in one amount. */
export function ForecastHero({ forecast, words }: ReportProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const { t, money, day } = words;
  const amount = money(forecast.expected);
  const range = words.range(forecast);
  const room = darkBlockRoom(columnWidth(width)) / fontScale;
  return (
    <DarkBlock art="monthCloseScene">
      <TandryText style={styles.heroLabel}>
        {t('expectedEnd', { day: day(forecast.endDay) }).toUpperCase()}
      </TandryText>
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[styles.heroAmount, { fontSize: fitFontSize(amount, figmaType.amountHero.fontSize, room) }]}
      >
        {amount}
      </TandryText>
      {range ? <TandryText style={styles.heroRange}>{range}</TandryText> : null}
      <Chip {...words.status(forecast)} style={styles.heroChip} />
    </DarkBlock>
  );
}

/** Only for a month that may end below zero: from when on, and how deep. */
export function RiskNotice({ forecast, words }: ReportProps) {
  const { t, money, day } = words;
  const status = forecastStatus(forecast);
  if (status.kind === 'ok') return null;
  const { expected, day: lowestDay } = forecast.lowest;
  return (
    <Notice
      tone="warning"
      title={t('riskDay', { day: day(status.day) })}
      body={t('riskLowest', { amount: money(expected), day: day(lowestDay) })}
    />
  );
}

interface ChartCardProps extends ReportProps {
  scenario: MonthForecast | null;
  hidden: boolean;
}

export function ChartCard({ forecast, scenario, hidden, words }: ChartCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, money, day } = words;
  return (
    <PaperCard style={styles.card}>
      <TandryText style={styles.strong}>{t('chartLabel')}</TandryText>
      {hidden ? (
        <TandryText style={styles.caption}>{t('hidden')}</TandryText>
      ) : (
        <ForecastChart
          path={forecast.path}
          scenarioPath={scenario?.path}
          height={132}
          label={t('chartLabel')}
          todayLabel={t('today')}
          formatDay={day}
          lowestLabel={(date) => t('lowestDay', { day: day(date) })}
          riskLabel={(date) => t('zeroDay', { day: day(date), zero: money(0) })}
          scenarioRiskDay={scenario?.negativeDay ?? scenario?.riskDay}
          legend={{
            forecast: t('legendForecast'),
            range: t('legendRange'),
            scenario: t('legendScenario'),
          }}
          dayLabel={(point) => t('chartDay', { day: day(point.day), amount: money(point.expected) })}
        />
      )}
    </PaperCard>
  );
}

export function ForecastTiles({ forecast, words }: ReportProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, money, day } = words;
  const { balanceNow, lowest, remainingIncome, remainingExpense } = forecast;
  // On the last day nothing is left to come.
  const signed = (sign: '+' | '−', amount: number) => (amount > 0 ? sign : '') + money(amount);
  return (
    <View style={styles.tiles}>
      <Tile label={t('balanceNow')} value={money(balanceNow)} />
      <Tile
        label={t('lowestLabel')}
        value={money(lowest.expected)}
        tone={lowest.expected < 0 ? 'expense' : undefined}
        note={day(lowest.day)}
      />
      <Tile label={t('incomeLeft')} value={signed('+', remainingIncome)} tone="income" />
      <Tile label={t('expenseLeft')} value={signed('−', remainingExpense)} tone="expense" />
    </View>
  );
}

interface TileProps {
  label: string;
  value: string;
  tone?: 'income' | 'expense';
  note?: string;
}

function Tile({ label, value, tone, note }: TileProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const room = ((columnWidth(width) - tileGap) / 2 - 2 * tilePadding) / fontScale;
  const fontSize = fitFontSize(value, figmaType.amountPocket.fontSize, room);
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

/** This month's spending, beside what is usual by the same day if that is known. */
export function SpendingCard({ forecast, words }: ReportProps) {
  const { styles, theme } = useMobileStyles(makeStyles);
  const { t, money } = words;
  const { spentSoFar, typicalSpentSoFar } = forecast;
  const spent = <Line label={t('spentToDay')} value={money(spentSoFar)} />;
  if (typicalSpentSoFar === null) return <PaperCard style={styles.card}>{spent}</PaperCard>;
  const whole = Math.max(1, spentSoFar, typicalSpentSoFar);
  const pace = spendingPace(forecast);
  return (
    <PaperCard style={styles.card}>
      <Overline muted={false}>{t('spendingTitle')}</Overline>
      {spent}
      <ProgressBar now={spentSoFar} total={whole} color="expense" />
      <Line label={t('typicalToDay')} value={money(typicalSpentSoFar)} />
      {/* The dark palette's pocket blue is nearly the colour of the track. */}
      <ProgressBar now={typicalSpentSoFar} total={whole} color={theme === 'dark' ? 'info' : 'pocketBlue'} />
      {pace === null ? null : (
        <TandryText style={styles.caption}>{t(paceKey(pace), { percent: Math.abs(pace) })}</TandryText>
      )}
    </PaperCard>
  );
}

const paceKey = (pace: number): string =>
  Math.abs(pace) < 5 ? 'paceSame' : pace > 0 ? 'paceFaster' : 'paceSlower';

function Line({ label, value }: { label: string; value: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.line}>
      <TandryText style={[styles.caption, styles.lineLabel]}>{label}</TandryText>
      <TandryText numberOfLines={1} adjustsFontSizeToFit style={styles.lineValue}>
        {value}
      </TandryText>
    </View>
  );
}

/** What the forecast stands on, and what it is not. */
export function ForecastFoot({ forecast, words: { t } }: ReportProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { monthsUsed } = forecast;
  return (
    <View style={styles.foot}>
      <TandryText style={styles.caption}>{t('method', { count: monthsUsed })}</TandryText>
      {monthsUsed === 1 ? <TandryText style={styles.caption}>{t('lowConfidence')}</TandryText> : null}
      <TandryText style={styles.caption}>{t('disclaimer')}</TandryText>
    </View>
  );
}

const tileGap = 12;
const tilePadding = 14;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    strong: { ...figmaType.bodyStrong, color: colors.text },
    card: { gap: 10, paddingVertical: 16, paddingHorizontal: 16 },

    heroLabel: { ...figmaType.captionStrong, color: colors.onCamera },
    heroAmount: { ...figmaType.amountHero, color: colors.onCamera, fontVariant: ['tabular-nums'] },
    heroRange: { ...figmaType.bodySmall, color: colors.onCamera },
    heroChip: { marginTop: 6 },

    tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: tileGap },
    tile: { flexGrow: 1, flexBasis: '40%', gap: 2, paddingVertical: 12, paddingHorizontal: tilePadding },
    tileValue: { ...figmaType.amountPocket, fontVariant: ['tabular-nums'] },

    line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    lineLabel: { flex: 1 },
    lineValue: {
      ...figmaType.bodyStrong,
      maxWidth: '55%',
      color: colors.text,
      fontVariant: ['tabular-nums'],
    },

    foot: { gap: 8 },
  });
