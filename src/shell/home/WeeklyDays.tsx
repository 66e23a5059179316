import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { formatShortAmount } from '@/src/i18n/format';
import type { DailyExpenses } from './weeklyRhythm';

const weekdays = {
  vi: ['T2', 'T3', 'T4', 'T5', 'T6', 'T7', 'CN'],
  en: ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'],
};

const barTrackSize = { width: 26, height: 52 };

interface WeeklyDayBarsProps {
  days: DailyExpenses[];
  selected: string;
  onSelect: (day: string) => void;
  /** Returns the text that screen readers read for a day. */
  label: (day: DailyExpenses) => string;
}

export function WeeklyDayBars({ days, selected, onSelect, label }: WeeklyDayBarsProps) {
  const { styles, theme } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const largestExpense = Math.max(1, ...days.map(({ expense }) => expense ?? 0));
  return (
    <View accessibilityRole="radiogroup" style={styles.week}>
      {days.map((day, index) => {
        const { expense } = day;
        const isSelected = day.day === selected;
        return (
          <AccessiblePressable
            key={day.day}
            onPress={() => onSelect(day.day)}
            disabled={expense === null}
            accessibilityRole="radio"
            accessibilityState={{ checked: isSelected }}
            accessibilityLabel={label(day)}
            style={styles.day}
          >
            <TandryText
              numberOfLines={1}
              maxFontSizeMultiplier={1.2}
              style={[styles.amount, isSelected && styles.selectedAmount]}
            >
              {expense ? formatShortAmount(expense) : ''}
            </TandryText>
            <View style={[styles.track, isSelected && styles.selectedTrack]}>
              {expense ? (
                <View
                  style={[
                    styles.fill,
                    theme === 'dark' && styles.fillInDark,
                    isSelected && styles.selectedFill,
                    {
                      height: Math.max(
                        barTrackSize.width,
                        Math.round((barTrackSize.height * expense) / largestExpense),
                      ),
                    },
                  ]}
                />
              ) : null}
            </View>
            <TandryText
              maxFontSizeMultiplier={1.4}
              style={[styles.name, isSelected && styles.selectedName, expense === null && styles.futureName]}
            >
              {weekdays[language][index]}
            </TandryText>
          </AccessiblePressable>
        );
      })}
    </View>
  );
}

interface WeeklyEmptyDaysProps {
  today: string;
  days: DailyExpenses[];
  hint: string;
}

export function WeeklyEmptyDays({ today, days, hint }: WeeklyEmptyDaysProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  return (
    <View style={styles.empty}>
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.week}>
        {days.map(({ day }, index) => (
          <View key={day} style={styles.emptyDay}>
            <View style={[styles.dash, day === today && styles.dashToday]} />
            <TandryText
              maxFontSizeMultiplier={1.4}
              style={day === today ? styles.emptyToday : styles.emptyName}
            >
              {weekdays[language][index]}
            </TandryText>
          </View>
        ))}
      </View>
      <TandryText style={styles.hint}>{hint}</TandryText>
    </View>
  );
}

const skeletonHeights = [34, 22, 46, 18, 40, 26, 12];

export function WeeklySkeleton() {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={[styles.week, styles.skeletonWeek]}>
      {skeletonHeights.map((height) => (
        <View key={height} style={styles.skeletonDay}>
          <Skeleton width={22} height={height} radius={11} />
          <Skeleton width={14} height={6} />
        </View>
      ))}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    week: { flexDirection: 'row' },
    day: { flex: 1, minWidth: 0, minHeight: 44, alignItems: 'center', gap: 4 },
    amount: { ...figmaType.micro, minHeight: 16, color: colors.muted },
    selectedAmount: { color: colors.primary },
    track: {
      ...barTrackSize,
      justifyContent: 'flex-end',
      borderRadius: figmaRadii.pill,
      backgroundColor: colors.disabledSurface,
    },
    selectedTrack: { backgroundColor: colors.selectedSurface },
    fill: { width: barTrackSize.width, borderRadius: figmaRadii.pill, backgroundColor: colors.pocketLilac },
    // In the dark theme, the usual color is hard to see.
    fillInDark: { backgroundColor: colors.controlBorder },
    selectedFill: { backgroundColor: colors.primary },
    name: { ...figmaType.bodySmall, fontSize: 11, lineHeight: 16, color: colors.muted },
    selectedName: { color: colors.primary, fontWeight: '800' },
    futureName: { opacity: 0.5 },

    empty: { gap: 12 },
    emptyDay: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', gap: 6 },
    dash: { width: 14, height: 4, borderRadius: 2, backgroundColor: colors.border },
    dashToday: { width: 18, backgroundColor: colors.expense },
    emptyName: { ...figmaType.micro, color: colors.muted },
    emptyToday: { ...figmaType.captionStrong, color: colors.text },
    hint: { ...figmaType.bodySmall, color: colors.muted },

    skeletonWeek: { height: 64 },
    skeletonDay: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', gap: 6 },
  });
