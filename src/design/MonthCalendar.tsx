/*
 * Draws one month as a grid of seven columns, with optional dots, warning marks and photos on the
 * days. It keeps no state: the parent passes the month and the selection and learns about presses
 * through `onSelect`. Empty cells come first, so that day 1 falls below its weekday, and the cells
 * then wrap into weeks. The exported height lets a parent reserve space for the longest month.
 */
import { memo } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { calendarDate, countDaysInMonth, countLeadingEmptyCells } from './calendarDays';
import { maxIllustrationScale } from './illustrationScale';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

interface MonthCalendarProps {
  /** The displayed month as "YYYY-MM". */
  month: string;
  /** The days that are marked with a dot. */
  activeDays: ReadonlySet<number>;
  /**
   * The selected day of the displayed month, or null. The parent has to pass null if its selection
   * is in another month, because the number alone would highlight the same day here.
   */
  selected: number | null;
  /** Called when the user selects a day. Null means that no day is selected. */
  onSelect: (day: number | null) => void;
  /** The photos behind the days, by day of the month. */
  thumbnails?: ReadonlyMap<number, string>;
  /** True if the dots stand for receipts, false if they stand for transactions. */
  receiptMode?: boolean;
  disabled?: boolean;
  /** The days that are marked with "!". */
  warningDays?: ReadonlySet<number>;
}

/**
 * These are translation keys as well as React keys. The week starts on Monday, and the count of
 * leading empty cells has to use the same start, or the days appear below the wrong weekdays.
 */
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];
/**
 * A shared default keeps the same identity between renders, unlike a map created in the parameter
 * list.
 */
const emptyThumbnailMap: ReadonlyMap<number, string> = new Map();
const warningMark = '!';
const emptyDaySet: ReadonlySet<number> = new Set();

/**
 * Six weeks are needed, for example, when a month of 31 days starts on a Sunday: 6 empty cells and
 * 31 days make 37 cells, more than the 35 of five weeks. The 36 in the height below is the
 * vertical padding (16) plus the weekday line (16) and its bottom padding (4), so the total is 36
 * + 264 = 300. A change to those styles has to be repeated there.
 */
const weekHeight = 44;
/** The height of the calendar for a month with six weeks. */
export const maxCalendarHeight = 36 + 6 * weekHeight;

/** Shows the days of a month. */
export const MonthCalendar = memo(function MonthCalendar({
  month,
  activeDays,
  selected,
  onSelect,
  thumbnails = emptyThumbnailMap,
  receiptMode = false,
  disabled = false,
  warningDays = emptyDaySet,
}: MonthCalendarProps) {
  // `memo` compares props by identity. A set or map that the parent changes in place isn't
  // noticed, so the parent has to pass a new one.
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  // "2025-03" becomes 2025 and 3. If a part is missing, zero or not a number, nothing is rendered.
  // The check comes after the hooks, so their order stays the same.
  const [year, monthNumber] = month.split('-').map(Number);
  if (!year || !monthNumber) return null;

  const getDayLabel = (day: number) => {
    const hasActivity = activeDays.has(day);
    // In receipt mode a day without a dot also gets a text, "scan". Outside that mode, a day
    // without activity adds nothing.
    const activityTextKey = hasActivity
      ? receiptMode
        ? 'receipt'
        : 'transaction'
      : receiptMode
        ? 'scan'
        : null;
    // The parts are joined without a separator, so any space or comma between them has to come
    // from the translations.
    return [
      t('day', { day, month: monthNumber }),
      warningDays.has(day) ? t('due') : '',
      activityTextKey ? t(activityTextKey) : '',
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
        {Array.from({ length: countLeadingEmptyCells(month) }, (_, blank) => (
          <View key={`blank-${blank}`} style={styles.cell} />
        ))}
        {Array.from({ length: countDaysInMonth(month) }, (_, index) => {
          // The index starts at 0 and the days at 1. The key contains the month, so cells aren't
          // reused for the same day number of another month.
          const day = index + 1;
          // Pressing the selected day again reports null, so a parent that always needs a day has
          // to ignore it. If `selected` is null, no day matches.
          const isSelected = day === selected;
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
                onPress={() => onSelect(isSelected ? null : day)}
                disabled={disabled}
                accessibilityLabel={getDayLabel(day)}
                accessibilityState={{ selected: isSelected }}
                clipFeedback={false}
                style={[styles.day, isSelected && styles.selectedDay]}
              >
                <TandryText
                  maxFontSizeMultiplier={maxIllustrationScale}
                  style={[styles.number, isSelected && styles.selectedNumber]}
                >
                  {day}
                </TandryText>
                {warningDays.has(day) ? (
                  <TandryText aria-hidden maxFontSizeMultiplier={1} style={styles.warning}>
                    {warningMark}
                  </TandryText>
                ) : null}
                {activeDays.has(day) ? <View style={[styles.dot, isSelected && styles.selectedDot]} /> : null}
              </AccessiblePressable>
            </View>
          );
        })}
      </View>
    </View>
  );
});

/**
 * The weekdays and the cells both have a seventh of the width, which aligns the columns and wraps
 * the row after seven cells. The photo is positioned absolutely and rendered before the button, so
 * it lies faintly behind the number. The dot and the warning mark are absolute too, so they don't
 * shift the number.
 */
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
    selectedDay: { backgroundColor: colors.primary },
    number: { ...figmaType.bodyStrong, color: colors.text },
    selectedNumber: { color: colors.onPrimary },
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
    selectedDot: { backgroundColor: colors.onPrimary },
  });
