import { memo } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { calendarDate, daysIn, leadingBlanks } from './calendarDays';
import { maxPaperScale } from './illustrationScale';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

interface MonthCalendarProps {
  /** "YYYY-MM" */
  month: string;
  /** Days with a dot. */
  activeDays: ReadonlySet<number>;
  selected: number | null;
  /** The pressed day, or null when it was the selected one. */
  onSelect: (day: number | null) => void;
  /** Pictures that lie faintly behind the numbers. */
  thumbnails?: ReadonlyMap<number, string>;
  /** Speaks of receipts in place of transactions. */
  receiptMode?: boolean;
  disabled?: boolean;
  /** Days with a "!". */
  warningDays?: ReadonlySet<number>;
}

const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];
const noPictures: ReadonlyMap<number, string> = new Map();
const warningMark = '!';
const noDays: ReadonlySet<number> = new Set();

const weekHeight = 44;
/** Of a month that touches six weeks, with the weekdays above them. */
export const tallestMonth = 36 + 6 * weekHeight;

/** The grid of a month. It keeps nothing: what is selected and marked comes from its caller. */
export const MonthCalendar = memo(function MonthCalendar({
  month,
  activeDays,
  selected,
  onSelect,
  thumbnails = noPictures,
  receiptMode = false,
  disabled = false,
  warningDays = noDays,
}: MonthCalendarProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  const [year, monthNumber] = month.split('-').map(Number);
  if (!year || !monthNumber) return null;

  const describe = (day: number) => {
    const active = activeDays.has(day);
    const activity = active ? (receiptMode ? 'receipt' : 'transaction') : receiptMode ? 'scan' : null;
    return [
      t('day', { day, month: monthNumber }),
      warningDays.has(day) ? t('due') : '',
      activity ? t(activity) : '',
    ].join('');
  };

  return (
    <View style={styles.calendar}>
      <View style={styles.week}>
        {weekdays.map((weekday) => (
          <TandryText key={weekday} style={styles.weekday}>
            {t(weekday)}
          </TandryText>
        ))}
      </View>
      <View style={styles.days}>
        {Array.from({ length: leadingBlanks(month) }, (_, blank) => (
          <View key={`blank-${blank}`} style={styles.cell} />
        ))}
        {Array.from({ length: daysIn(month) }, (_, index) => {
          const day = index + 1;
          const chosen = day === selected;
          const thumbnail = thumbnails.get(day);
          return (
            <View key={calendarDate(month, day)} style={styles.cell}>
              {thumbnail ? (
                <Image
                  aria-hidden
                  source={{ uri: thumbnail }}
                  resizeMethod="resize"
                  style={styles.thumbnail}
                />
              ) : null}
              <AccessiblePressable
                onPress={() => onSelect(chosen ? null : day)}
                disabled={disabled}
                accessibilityLabel={describe(day)}
                accessibilityState={{ selected: chosen }}
                clipFeedback={false}
                style={[styles.day, chosen && styles.chosen]}
              >
                <TandryText
                  maxFontSizeMultiplier={maxPaperScale}
                  style={[styles.number, chosen && styles.chosenNumber]}
                >
                  {day}
                </TandryText>
                {warningDays.has(day) ? (
                  <TandryText aria-hidden maxFontSizeMultiplier={1} style={styles.warning}>
                    {warningMark}
                  </TandryText>
                ) : null}
                {activeDays.has(day) ? <View style={[styles.dot, chosen && styles.chosenDot]} /> : null}
              </AccessiblePressable>
            </View>
          );
        })}
      </View>
    </View>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    calendar: { paddingVertical: 8, borderRadius: 20, backgroundColor: colors.paper },
    week: { flexDirection: 'row', paddingBottom: 4 },
    weekday: {
      width: `${100 / 7}%`,
      color: colors.muted,
      fontSize: 11,
      lineHeight: 16,
      fontWeight: '600',
      textAlign: 'center',
    },
    days: { flexDirection: 'row', flexWrap: 'wrap' },
    cell: { width: `${100 / 7}%`, height: weekHeight, alignItems: 'center', justifyContent: 'center' },
    thumbnail: { position: 'absolute', width: 40, height: 44, borderRadius: 10, opacity: 0.24 },
    day: { height: 32, minWidth: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
    chosen: { backgroundColor: colors.primary },
    number: { ...figmaType.bodyStrong, color: colors.text },
    chosenNumber: { color: colors.onPrimary },
    warning: {
      position: 'absolute',
      top: -3,
      right: 0,
      color: colors.expense,
      fontSize: 12,
      lineHeight: 16,
      fontWeight: '900',
    },
    dot: {
      position: 'absolute',
      bottom: -1,
      alignSelf: 'center',
      width: 4,
      height: 4,
      borderRadius: 2,
      backgroundColor: colors.expense,
    },
    chosenDot: { backgroundColor: colors.onPrimary },
  });
