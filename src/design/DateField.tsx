/*
 * Lets the user choose a calendar day through a pressable field and a bottom sheet. The field
 * keeps only whether the sheet is open, while the date itself belongs to the parent and comes back
 * in through `value`. Inside the sheet, the quick buttons and the calendar change a draft day, and
 * the arrows change just the displayed month. The draft reaches the parent when the user presses
 * the confirm button; closing the sheet in another way reports nothing. Days travel as
 * "YYYY-MM-DD" strings and are turned into readable text only for display.
 */
import { useState } from 'react';
import { Keyboard, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { formatCalendarDate, localCalendarDay } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { useTranslation } from '@/src/i18n/translator';
import { Overlay } from '@/src/platform/Overlay';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon } from './AppIcon';
import { useAppTheme, useMobileStyles } from './appearance';
import { calendarDate, getMonthOfDate, shiftCalendarMonth } from './calendarDays';
import { MonthCalendar, maxCalendarHeight } from './MonthCalendar';
import { MonthSwitcher } from './MonthSwitcher';
import { memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaColors, figmaType, paperControl, paperShape } from './tokens';

interface DateFieldProps {
  label: string;
  /** The date as "YYYY-MM-DD". Any other text means that no date is selected. */
  value: string;
  /**
   * Called on confirmation, not while the user browses. The day can equal the current `value`,
   * because confirming an unchanged selection also reports it.
   */
  onChange: (day: string) => void;
  style?: StyleProp<ViewStyle>;
  disabled?: boolean;
}

/** Shows a date. Pressing it opens a calendar. */
export function DateField({ label, value, onChange, style, disabled }: DateFieldProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  const { language } = useAppTheme();
  const [isOpen, setIsOpen] = useState(false);
  // The same text is displayed and read by screen readers. A value that can't be formatted shows
  // the translated prompt instead.
  const displayedDate = formatDayOrNull(value, language) ?? t('choose');
  return (
    <>
      <AccessiblePressable
        onPress={() => {
          // Another input may still have the keyboard open, so it is dismissed before the sheet
          // comes up from the bottom of the screen.
          Keyboard.dismiss();
          setIsOpen(true);
        }}
        disabled={disabled}
        accessibilityLabel={`${label}: ${displayedDate}`}
        accessibilityHint={t('open')}
        style={[styles.field, style]}
      >
        <TandryText style={styles.value}>{displayedDate}</TandryText>
        <AppIcon name="calendar-outline" size={24} color={colors.link} />
      </AccessiblePressable>
      <DatePickerSheet
        label={label}
        value={value}
        visible={isOpen}
        onClose={() => setIsOpen(false)}
        onConfirm={(day) => {
          // The parent gets the new day before the sheet closes. The field doesn't store the day,
          // so the displayed date changes only if the parent passes it back as `value`.
          onChange(day);
          setIsOpen(false);
        }}
      />
    </>
  );
}

interface DatePickerProps {
  label: string;
  /** The date as "YYYY-MM-DD". Any other text means that no date is selected. */
  value: string;
  onClose: () => void;
  onConfirm: (day: string) => void;
}

/**
 * `visible` goes to the overlay alone, and the other props go on to the calendar. `onClose` is
 * used twice, so that a close request from the overlay ends the same way as the close button and
 * the backdrop.
 */
export const DatePickerSheet = ({ visible, ...props }: DatePickerProps & { visible: boolean }) => (
  <Overlay visible={visible} onRequestClose={props.onClose} animation="slide">
    <DatePicker {...props} />
  </Overlay>
);

/** The calendar that opens when the user presses the field. */
function DatePicker({ label, value, onClose, onConfirm }: DatePickerProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  const { language } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  // The draft selection. A `value` without a valid month falls back to the current day, so there
  // is a day to confirm from the start. The initializer runs once per mount, so a later change of
  // `value` doesn't replace the draft of a mounted picker.
  const [selectedDay, setSelectedDay] = useState(() => (getMonthOfDate(value) ? value : localCalendarDay()));
  // The displayed month is separate from the selection, so browsing doesn't change the chosen day.
  // With "2025-03-14" selected, the month "2025-03" highlights day 14. After a move to "2025-04"
  // nothing is highlighted, but the confirm button still names and sends 14 March.
  const [month, setMonth] = useState(() => selectedDay.slice(0, 7));

  const now = new Date();
  // Both days come from the same `now`, so they can't end up on different sides of midnight.
  // Yesterday is found by calendar day and not by subtracting 24 hours, which could miss the day
  // when the clocks change. Day 0 rolls back to the previous month: on 1 March 2025 the result is
  // 28 February.
  const todayAndYesterday = [
    { day: localCalendarDay(now), name: t('today') },
    {
      day: localCalendarDay(new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)),
      name: language === 'en' ? 'Yesterday' : 'Hôm qua',
    },
  ];
  // Both parts are strings here. The label converts the month with `Number`, so "03" becomes 3.
  const [year, monthNumber] = month.split('-');

  return (
    <View style={styles.screen}>
      <View aria-modal style={styles.sheet}>
        <ScrollView
          contentContainerStyle={[styles.content, getBottomPaddingStyle(20 + bottom)]}
          style={styles.scroll}
        >
          <View aria-hidden style={styles.handle} />
          <View style={styles.heading}>
            <TandryText accessibilityRole="header" style={styles.title}>
              {label}
            </TandryText>
            <AccessiblePressable
              onPress={onClose}
              accessibilityLabel={t('cancel')}
              hitSlop={10}
              style={styles.close}
            >
              <AppIcon name="close" size={24} color={colors.text} />
            </AccessiblePressable>
          </View>
          <View style={styles.quickDays}>
            {todayAndYesterday.map(({ day, name }) => (
              <AccessiblePressable
                key={name}
                onPress={() => {
                  // The calendar has to follow the quick day, which can be in another month than
                  // the displayed one. On 1 March, for example, the button for yesterday switches
                  // the calendar to February.
                  setMonth(day.slice(0, 7));
                  setSelectedDay(day);
                }}
                accessibilityState={{ selected: selectedDay === day }}
                style={[styles.quickDay, selectedDay === day && styles.selectedQuickDay]}
              >
                <TandryText style={[styles.quickDayName, selectedDay === day && styles.selectedQuickDayName]}>
                  {name}
                </TandryText>
              </AccessiblePressable>
            ))}
          </View>
          <MonthSwitcher
            size="calendar"
            label={t('month', { month: Number(monthNumber), year })}
            onPrev={() => setMonth(shiftCalendarMonth(month, -1))}
            onNext={() => setMonth(shiftCalendarMonth(month, 1))}
            prevLabel={t('previous')}
            nextLabel={t('next')}
          />
          <View style={styles.month}>
            <MonthCalendar
              month={month}
              activeDays={emptyDaySet}
              selected={selectedDay.startsWith(month) ? Number(selectedDay.slice(8)) : null}
              onSelect={(day) => {
                // The calendar reports null when the selected day is pressed again. Ignoring it
                // keeps a day selected, which the confirm button relies on. Other presses give a
                // day number, which is combined with the displayed month.
                if (day !== null) setSelectedDay(calendarDate(month, day));
              }}
            />
          </View>
          <AccessiblePressable onPress={() => onConfirm(selectedDay)} style={styles.confirm}>
            <TandryText style={styles.confirmLabel}>
              {[t('choose'), formatDayOrNull(selectedDay, language)].filter(Boolean).join(' ')}
            </TandryText>
          </AccessiblePressable>
        </ScrollView>
      </View>
      <AccessiblePressable
        accessibilityLabel={t('cancel')}
        tabIndex={-1}
        onPress={onClose}
        style={styles.backdrop}
      />
    </View>
  );
}

/**
 * This picker marks no days with dots. One shared set avoids creating a new one on each render.
 */
const emptyDaySet: ReadonlySet<number> = new Set();

/** Returns null if the text is not a valid date. */
function formatDayOrNull(day: string, language: Language): string | null {
  // An exception from the formatter becomes null, so callers can use a fallback: the field shows
  // its prompt, and the confirm button leaves the date out of its label.
  try {
    return formatCalendarDate(day, language);
  } catch {
    return null;
  }
}

/**
 * The padding includes the safe area, so the end of the content can scroll clear of it. A bottom
 * inset of 34 gives a padding of 54.
 */
const getBottomPaddingStyle = memoizeStyle((paddingBottom: number) => ({ paddingBottom }));

/**
 * The backdrop is rendered after the sheet and fills the screen, so the `zIndex` of the sheet is
 * needed to keep it on top and pressable. `flexGrow: 0` lets the sheet be as low as its content,
 * and above 92% of the screen height the content scrolls. The suffix "80" makes the backdrop about
 * half transparent, which works only while `figmaColors.text` is a six-digit hex color.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    field: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      minHeight: paperControl.height,
      paddingHorizontal: 16,
      borderRadius: 14,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    value: { ...figmaType.bodyStrong, color: colors.text },

    screen: { flex: 1, justifyContent: 'flex-end' },
    backdrop: { ...StyleSheet.absoluteFill, backgroundColor: `${figmaColors.text}80` },
    sheet: {
      zIndex: 1,
      maxHeight: '92%',
      overflow: 'hidden',
      borderTopLeftRadius: paperShape.sheet,
      borderTopRightRadius: paperShape.sheet,
      backgroundColor: colors.paper,
    },
    scroll: { flexGrow: 0 },
    content: { gap: 14, paddingTop: 10, paddingHorizontal: 20 },
    handle: { alignSelf: 'center', width: 40, height: 4, borderRadius: 2, backgroundColor: colors.border },
    heading: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    title: { ...figmaType.titleSection, flex: 1, color: colors.text },
    close: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center' },

    quickDays: { flexDirection: 'row', gap: 8 },
    quickDay: {
      minHeight: 32,
      justifyContent: 'center',
      paddingHorizontal: 14,
      borderRadius: 999,
      borderWidth: 1,
      borderColor: colors.border,
    },
    selectedQuickDay: { borderColor: 'transparent', backgroundColor: colors.selectedSurface },
    quickDayName: { color: colors.muted, fontSize: 11, lineHeight: 16, fontWeight: '800' },
    selectedQuickDayName: { color: colors.primary },

    // The calendar has the same height in all months, so that the arrow buttons don't move.
    month: { minHeight: maxCalendarHeight },
    confirm: {
      minHeight: 48,
      paddingVertical: 8,
      paddingHorizontal: 20,
      borderRadius: 24,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.primary,
    },
    confirmLabel: { ...figmaType.button, color: colors.onPrimary, textAlign: 'center' },
  });
