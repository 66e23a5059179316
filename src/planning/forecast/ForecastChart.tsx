import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { calculateChartLayout, type LineSegment } from './chartLayout';
import { type ForecastPoint, findLowestPoint } from './monthForecast';

interface ForecastChartProps {
  /** The expected balance for each day, starting today. */
  path: ForecastPoint[];
  /** The balance for each day if the user makes the planned purchase. */
  scenarioPath?: ForecastPoint[];
  height?: number;
  label: string;
  /** Describes a day for screen readers. */
  dayLabel?: (point: ForecastPoint) => string;
  legend?: { forecast: string; range: string; scenario?: string };
  todayLabel?: string;
  formatDay?: (day: string) => string;
  lowestLabel?: (day: string) => string;
  riskLabel?: (day: string) => string;
  /** The first day on which the balance may be negative after the purchase. */
  scenarioRiskDay?: string | null;
}

/** Shows the expected balance until the end of the month, optionally with a planned purchase. */
export function ForecastChart({
  path,
  scenarioPath,
  height = 96,
  label,
  dayLabel,
  legend,
  todayLabel,
  formatDay = formatDayAndMonth,
  lowestLabel,
  riskLabel,
  scenarioRiskDay,
}: ForecastChartProps) {
  const { styles } = useMobileStyles(makeStyles);
  const [width, setWidth] = useState(0);
  const layout = calculateChartLayout({ path, scenarioPath, width, height });
  const balanceNoteText = scenarioRiskDay
    ? riskLabel?.(scenarioRiskDay)
    : lowestLabel?.(findLowestPoint(scenarioPath ?? path).day);
  const describePoints = (points: ForecastPoint[]) => dayLabel && points.map(dayLabel).join(', ');
  const scenarioDescription = scenarioPath && describePoints(scenarioPath);

  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel={[
        label,
        balanceNoteText,
        describePoints(path),
        scenarioDescription && `${legend?.scenario ?? ''}: ${scenarioDescription}`,
      ]
        .filter(Boolean)
        .join('. ')}
    >
      <View
        style={[{ height }, balanceNoteText ? styles.withNote : null]}
        onLayout={(event) => setWidth(event.nativeEvent.layout.width)}
      >
        <View style={[styles.gridLine, { top: layout.top }]} />
        <View style={[styles.gridLine, layout.goesBelowZero && styles.zeroLine, { top: layout.zeroY }]} />
        {width > 0 ? (
          <>
            {layout.balanceRangeBoxes.map((box) => (
              <View key={box.left} style={[styles.range, box]} />
            ))}
            <ChartLine segments={layout.expectedLine} />
            <ChartLine segments={layout.purchaseLine} scenario />
            <View style={[styles.dot, getDotPosition(layout.startPoint)]} />
            <View style={[styles.dot, scenarioPath && styles.scenario, getDotPosition(layout.lowestPoint)]} />
          </>
        ) : null}
        {balanceNoteText ? (
          <View style={[styles.note, scenarioRiskDay ? styles.riskNote : null]}>
            <TandryText style={[styles.noteText, scenarioRiskDay ? styles.riskNoteText : null]}>
              {balanceNoteText}
            </TandryText>
          </View>
        ) : null}
      </View>
      {path.length > 1 ? (
        <View style={styles.axis}>
          <TandryText style={styles.axisText}>{todayLabel ?? path[0]!.day.slice(8)}</TandryText>
          <TandryText style={styles.axisText}>
            {formatDay(path[Math.floor((path.length - 1) / 2)]!.day)}
          </TandryText>
          <TandryText style={styles.axisText}>{formatDay(path.at(-1)!.day)}</TandryText>
        </View>
      ) : null}
      {legend ? (
        <View style={styles.legend}>
          <LegendItem text={legend.forecast}>
            {[0, 1, 2].map((index) => (
              <View key={index} style={styles.dash} />
            ))}
          </LegendItem>
          <LegendItem text={legend.range}>
            <View style={styles.rangeSymbol} />
          </LegendItem>
          {scenarioPath && legend.scenario ? (
            <LegendItem text={legend.scenario}>
              <View style={styles.scenarioSymbol} />
            </LegendItem>
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

function ChartLine({ segments, scenario = false }: { segments: LineSegment[]; scenario?: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  return segments.map(({ angle, ...position }) => (
    <View
      key={position.left}
      style={[
        styles.segment,
        scenario && styles.scenario,
        position,
        { transform: [{ rotate: `${angle}rad` }] },
      ]}
    />
  ));
}

const balanceNoteHeight = 19;
const dotSize = 10;
const getDotPosition = ({ x, y }: { x: number; y: number }) => ({
  left: x - dotSize / 2,
  top: y - dotSize / 2,
});

/** Explains a symbol that the chart uses. */
function LegendItem({ children, text }: { children: ReactNode; text: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.legendItem}>
      <View style={styles.legendSymbol}>{children}</View>
      <TandryText style={styles.legendText}>{text}</TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    gridLine: {
      position: 'absolute',
      left: 0,
      right: 0,
      height: 1,
      backgroundColor: colors.border,
      opacity: 0.6,
    },
    zeroLine: { backgroundColor: colors.muted, opacity: 1 },
    range: { position: 'absolute', backgroundColor: colors.primary, opacity: 0.14 },
    segment: { position: 'absolute', height: 2.5, borderRadius: 2, backgroundColor: colors.primary },
    scenario: { backgroundColor: colors.warning },
    dot: {
      position: 'absolute',
      width: dotSize,
      height: dotSize,
      borderRadius: dotSize / 2,
      borderWidth: 2,
      borderColor: colors.paper,
      backgroundColor: colors.primary,
    },
    // Leaves space for the note below the chart.
    withNote: { marginBottom: balanceNoteHeight },
    note: {
      position: 'absolute',
      right: 0,
      bottom: -balanceNoteHeight,
      paddingVertical: 2,
      paddingHorizontal: 8,
      borderRadius: 10,
      backgroundColor: colors.successSurface,
    },
    riskNote: { backgroundColor: colors.warningSurface },
    noteText: { ...figmaType.micro, color: colors.success },
    riskNoteText: { color: colors.warning },

    axis: { flexDirection: 'row', justifyContent: 'space-between', gap: 8, marginTop: 6 },
    axisText: { ...figmaType.micro, color: colors.muted },
    legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16, rowGap: 4, marginTop: 8 },
    legendItem: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    legendSymbol: { flexDirection: 'row', alignItems: 'center', gap: 2 },
    legendText: { ...figmaType.bodySmall, color: colors.muted },
    dash: { width: 5, height: 2.5, borderRadius: 2, backgroundColor: colors.primary },
    rangeSymbol: { width: 14, height: 8, backgroundColor: colors.primary, opacity: 0.14 },
    scenarioSymbol: { width: 14, height: 2.5, borderRadius: 2, backgroundColor: colors.warning },
  });
