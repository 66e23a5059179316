/*
 * Draws a wrapping row of chips that act as one radio group, with the selected chip filled. The
 * component keeps no choice of its own: it compares each option with `value` and reports presses
 * through `onChange`. The type parameter ties the options, the current value and the callback to
 * the same set of strings.
 */
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

interface MethodChipsProps<Value extends string> {
  /** The options that the user can choose. Each `label` is a translation key. */
  options: { value: Value; label: string }[];
  /**
   * No chip looks selected if this matches none of the options.
   */
  value: Value;
  /**
   * Also called when the user presses the chip that is already selected, so the handler must
   * accept the current value.
   */
  onChange: (value: Value) => void;
  disabled?: boolean;
}

/** Lets the user choose between email and phone number. */
export function MethodChips<Value extends string>({
  options,
  value,
  onChange,
  disabled = false,
}: MethodChipsProps<Value>) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  return (
    <View accessibilityRole="radiogroup" style={styles.row}>
      {options.map((option) => {
        // The value is also the React key, so two options must not share one.
        const selected = option.value === value;
        return (
          <AccessiblePressable
            key={option.value}
            accessibilityRole="radio"
            accessibilityState={{ selected, checked: selected }}
            disabled={disabled}
            hitSlop={4}
            onPress={() => onChange(option.value)}
            style={[styles.chip, selected && styles.selected]}
          >
            <TandryText style={[styles.label, selected && styles.selectedLabel]}>
              {t(option.label)}
            </TandryText>
          </AccessiblePressable>
        );
      })}
    </View>
  );
}

/**
 * A chip is at least 40 points high, and its `hitSlop` of 4 brings the touch height to 4 + 40 + 4
 * = 48. The gap of 8 leaves room for 4 points from each neighbour, so the touch areas meet without
 * overlapping.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    chip: {
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: 40,
      paddingHorizontal: 16,
      borderRadius: figmaRadii.chip,
      borderWidth: 1,
      borderColor: colors.border,
    },
    selected: { borderColor: colors.selectedSurface, backgroundColor: colors.selectedSurface },
    label: { ...figmaType.captionStrong, color: colors.text },
    selectedLabel: { color: colors.primary },
  });
