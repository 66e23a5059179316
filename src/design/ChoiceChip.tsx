/*
 * Draws one radio option as a chip inside a larger touch target. The caller owns the selection: a
 * press only calls `onPress`, and the look changes when `checked` does.
 */
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { paperControl, paperShape } from './tokens';

interface ChoiceChipProps {
  checked: boolean;
  label: string;
  /**
   * Also called when the option is already checked, so the caller decides whether a second press
   * does anything.
   */
  onPress: () => void;
  disabled?: boolean;
}

/** An option that the user can select. Put all options into a view with the role "radiogroup". */
export function ChoiceChip({ checked, label, onPress, disabled = false }: ChoiceChipProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // The outer element carries the role, the state and the touch area, while the inner view draws
  // the border and background. The check mark adds 20 to the chip's width (14 for the icon and 6
  // for the gap), so neighbors in a wrapping row can move.
  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={disabled}
      accessibilityRole="radio"
      accessibilityState={{ checked }}
      style={[styles.target, disabled && styles.disabled]}
    >
      <View style={[styles.chip, checked && styles.checked]}>
        {checked ? <AppIcon name="check" size={14} color={colors.selectedText} /> : null}
        <TandryText style={[styles.label, checked && styles.checkedLabel]}>{label}</TandryText>
      </View>
    </AccessiblePressable>
  );
}

/**
 * `maxWidth` and the label's `flexShrink` work together: a long label wraps inside the chip and
 * doesn't push it out of its container.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    target: {
      maxWidth: '100%',
      minHeight: paperControl.height,
      justifyContent: 'center',
      borderRadius: paperShape.chip,
    },
    disabled: { opacity: 0.55 },
    chip: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 6,
      paddingVertical: 6,
      paddingHorizontal: 12,
      borderRadius: paperShape.chip,
      borderWidth: 1,
      borderColor: colors.controlBorder,
      backgroundColor: colors.surface,
    },
    checked: { backgroundColor: colors.selectedSurface, borderColor: colors.primaryOutline },
    label: { flexShrink: 1, color: colors.text, fontSize: 13, fontWeight: '700' },
    checkedLabel: { color: colors.selectedText },
  });
