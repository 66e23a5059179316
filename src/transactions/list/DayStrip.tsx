import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptEdge } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType, paperSpace } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { useFigmaCopy } from '../transactionCopy';
import { type DayGroup, dayLabel, dayTotal } from './dayGroups';

export interface DayStripProps {
  /** Given for the first row of a day. */
  heading: DayGroup | null;
  last: boolean;
  /** The day was chosen in the calendar. */
  chosen?: boolean;
  /** What the day is summed up in, and the currency of each wallet. */
  currency: string;
  currencies: ReadonlyMap<string, string>;
}

/**
 * One day is one sheet of paper, however many rows it has, and a long list holds only the rows near the window. So each
 * row brings its own strip of the sheet, and the shadows of two strips never lie on one another.
 */
export function DayStrip({
  heading,
  last,
  chosen = false,
  currency,
  currencies,
  children,
}: DayStripProps & { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const copy = useFigmaCopy();
  return (
    <View style={[styles.strip, heading && styles.firstStrip, last && styles.lastStrip]}>
      <View style={[styles.sheet, heading && styles.firstSheet, last && styles.lastSheet]}>
        <View style={[styles.paper, heading && styles.paperTop, last && styles.paperEnd]} />
        {heading ? (
          <DayHeading
            label={chosen ? dayLabel(heading.key, language, false) : heading.label}
            prefix={chosen ? copy('viewing') : undefined}
            total={dayTotal(heading.rows, currencies, currency)}
            currency={currency}
          />
        ) : null}
        {children}
        {last ? <ReceiptEdge /> : null}
      </View>
    </View>
  );
}

interface DayHeadingProps {
  label: string;
  /** Stands before the label and draws the eye to it. */
  prefix?: string;
  /** What came in, less what went out. */
  total: number;
  currency: string;
}

function DayHeading({ label, prefix, total, currency }: DayHeadingProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const sign = total > 0 ? '+' : total < 0 ? '−' : '';
  return (
    <View accessibilityRole="header" style={styles.heading}>
      <View style={styles.day}>
        <Overline muted={!prefix}>{prefix ? `${prefix} · ${label}` : label}</Overline>
      </View>
      <TandryText style={[styles.total, total > 0 && styles.gain]}>
        {sign + formatMoney(Math.abs(total), language, currency)}
      </TandryText>
    </View>
  );
}

/** As far as a shadow may reach. */
const margin = paperSpace.screen;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    strip: { marginHorizontal: -margin, paddingHorizontal: margin, overflow: 'hidden' },
    firstStrip: { paddingTop: 8 },
    lastStrip: { paddingBottom: 16 },
    sheet: { paddingHorizontal: 16, paddingBottom: 8 },
    firstSheet: { paddingTop: 16 },
    lastSheet: { paddingBottom: 16 },
    paper: {
      position: 'absolute',
      top: -margin,
      bottom: -margin,
      left: 0,
      right: 0,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    paperTop: { top: 0, borderTopLeftRadius: figmaRadii.receipt, borderTopRightRadius: figmaRadii.receipt },
    // Ends where the teeth of the torn edge begin.
    paperEnd: { bottom: 4 },
    heading: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      justifyContent: 'space-between',
      paddingBottom: 8,
    },
    // The day takes a second line before its total loses the sign.
    day: { flexShrink: 1 },
    total: { ...figmaType.captionStrong, flexShrink: 0, color: colors.text, fontVariant: ['tabular-nums'] },
    gain: { color: colors.income },
  });
