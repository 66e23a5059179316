import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

interface MonthSwitcherProps {
  label: string;
  onPrev: () => void;
  onNext: () => void;
  onLabel: () => void;
  prevLabel: string;
  nextLabel: string;
}

export function MonthSwitcher({ label, onPrev, onNext, onLabel, prevLabel, nextLabel }: MonthSwitcherProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.months}>
      <AccessiblePressable accessibilityLabel={prevLabel} onPress={onPrev} style={styles.arrow}>
        <AppIcon name="chevron-left" size={20} color={colors.text} />
      </AccessiblePressable>
      <AccessiblePressable onPress={onLabel} style={styles.month}>
        <TandryText numberOfLines={1} style={styles.monthLabel}>
          {label}
        </TandryText>
      </AccessiblePressable>
      <AccessiblePressable accessibilityLabel={nextLabel} onPress={onNext} style={styles.arrow}>
        <AppIcon name="chevron-right" size={20} color={colors.text} />
      </AccessiblePressable>
    </View>
  );
}

interface ViewToggleProps {
  calendar: boolean;
  onChange: (calendar: boolean) => void;
  listLabel: string;
  calendarLabel: string;
}

export function ViewToggle({ calendar, onChange, listLabel, calendarLabel }: ViewToggleProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const choices: [boolean, IconName, string][] = [
    [false, 'format-list-bulleted', listLabel],
    [true, 'calendar-month-outline', calendarLabel],
  ];
  return (
    <View style={styles.toggle}>
      {choices.map(([value, icon, label]) => {
        const selected = value === calendar;
        return (
          <AccessiblePressable
            key={icon}
            accessibilityLabel={label}
            accessibilityState={{ selected }}
            onPress={() => onChange(value)}
            style={[styles.choice, selected && styles.chosen]}
          >
            <AppIcon name={icon} size={18} color={selected ? colors.primary : colors.text} />
          </AccessiblePressable>
        );
      })}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    months: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: 4 },
    arrow: {
      width: 36,
      height: 36,
      borderRadius: 18,
      alignItems: 'center',
      justifyContent: 'center',
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    month: { flexShrink: 1, justifyContent: 'center', paddingHorizontal: 8 },
    monthLabel: { ...figmaType.bodyStrong, color: colors.text, textAlign: 'center' },
    toggle: {
      flexDirection: 'row',
      gap: 2,
      padding: 3,
      borderRadius: figmaRadii.pill,
      backgroundColor: colors.elevated,
    },
    choice: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
    chosen: { backgroundColor: colors.paper },
  });
