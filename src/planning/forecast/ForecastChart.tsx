import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { chartPlot, type Stroke } from './chartLayout';
import { type ForecastPoint, lowestPoint } from './monthForecast';

interface ForecastChartProps {
  /** From today on. */
  path: ForecastPoint[];
  /** The same days after a purchase. */
  scenarioPath?: ForecastPoint[];
  height?: number;
  label: string;
  /** One day in words, for those who hear the chart. */
  dayLabel?: (point: ForecastPoint) => string;
  legend?: { forecast: string; range: string; scenario?: string };
  todayLabel?: string;
  formatDay?: (day: string) => string;
  lowestLabel?: (day: string) => string;
  riskLabel?: (day: string) => string;
  /** The day on which the purchase would leave nothing. */
  scenarioRiskDay?: string | null;
}

/** The balance from today to the end of the month: a line, the range around it, and where a purchase would lead. */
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
  const plot = chartPlot({ path, scenarioPath, width, height });
  const note = scenarioRiskDay
    ? riskLabel?.(scenarioRiskDay)
    : lowestLabel?.(lowestPoint(scenarioPath ?? path).day);
  const spoken = (points: ForecastPoint[]) => dayLabel && points.map(dayLabel).join(', ');
  const scenarioSpoken = scenarioPath && spoken(scenarioPath);

  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel={[
        label,
        note,
        spoken(path),
        scenarioSpoken && `${legend?.scenario ?? ''}: ${scenarioSpoken}`,
      ]
        .filter(Boolean)
        .join('. ')}
    >
      <View
        style={[{ height }, note ? styles.aboveNote : null]}
        onLayout={(event) => setWidth(event.nativeEvent.layout.width)}
      >
        <View style={[styles.gridLine, { top: plot.top }]} />
        <View style={[styles.gridLine, plot.goesBelowZero && styles.zeroLine, { top: plot.zero }]} />
        {width > 0 ? (
          <>
            {plot.range.map((box) => (
              <View key={box.left} style={[styles.range, box]} />
            ))}
            <Line strokes={plot.expected} />
            <Line strokes={plot.scenario} scenario />
            <View style={[styles.dot, middledOn(plot.start)]} />
            <View style={[styles.dot, scenarioPath && styles.scenario, middledOn(plot.lowest)]} />
          </>
        ) : null}
        {note ? (
          <View style={[styles.note, scenarioRiskDay ? styles.riskNote : null]}>
            <TandryText style={[styles.noteText, scenarioRiskDay ? styles.riskNoteText : null]}>
              {note}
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
          <Sample text={legend.forecast}>
            {[0, 1, 2].map((piece) => (
              <View key={piece} style={styles.dash} />
            ))}
          </Sample>
          <Sample text={legend.range}>
            <View style={styles.rangeSample} />
          </Sample>
          {scenarioPath && legend.scenario ? (
            <Sample text={legend.scenario}>
              <View style={styles.scenarioSample} />
            </Sample>
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

function Line({ strokes, scenario = false }: { strokes: Stroke[]; scenario?: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  return strokes.map(({ angle, ...place }) => (
    <View
      key={place.left}
      style={[styles.stroke, scenario && styles.scenario, place, { transform: [{ rotate: `${angle}rad` }] }]}
    />
  ));
}

const noteHeight = 19;
const dotSize = 10;
const middledOn = ({ x, y }: { x: number; y: number }) => ({ left: x - dotSize / 2, top: y - dotSize / 2 });

/** One entry of the legend: a piece of the drawing, and what it stands for. */
function Sample({ children, text }: { children: ReactNode; text: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.sample}>
      <View style={styles.piece}>{children}</View>
      <TandryText style={styles.sampleText}>{text}</TandryText>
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
    stroke: { position: 'absolute', height: 2.5, borderRadius: 2, backgroundColor: colors.primary },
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
    // The lowest day is often one of the last: on the lines the note would hide the very point that it names.
    aboveNote: { marginBottom: noteHeight },
    note: {
      position: 'absolute',
      right: 0,
      bottom: -noteHeight,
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
    sample: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    piece: { flexDirection: 'row', alignItems: 'center', gap: 2 },
    sampleText: { ...figmaType.bodySmall, color: colors.muted },
    dash: { width: 5, height: 2.5, borderRadius: 2, backgroundColor: colors.primary },
    rangeSample: { width: 14, height: 8, backgroundColor: colors.primary, opacity: 0.14 },
    scenarioSample: { width: 14, height: 2.5, borderRadius: 2, backgroundColor: colors.warning },
  });
