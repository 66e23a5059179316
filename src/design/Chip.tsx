/*
 * Draws a short text on a colored, rounded background. Size and tone each choose one style for the
 * box and one for the text. With `onPress`, the same box is placed inside a pressable element.
 * Without it, the chip is a plain view.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaRadii, figmaType } from './tokens';

interface ChipProps {
  label: string;
  /**
   * Each tone needs two styles, for example `success` and `successLabel`, because the names are
   * built from this value. The same goes for each size.
   */
  tone?: 'neutral' | 'success' | 'warning' | 'outline';
  size?: 'medium' | 'small';
  onPress?: () => void;
  /** Whether the chip is selected. */
  selected?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A small label that is as wide as its text. */
export function Chip({ label, tone = 'neutral', size = 'medium', onPress, selected, style }: ChipProps) {
  const { styles } = useMobileStyles(makeStyles);
  // The caller's style comes last, so it can replace the size and tone. It applies to the visible
  // box, not to the touch target around it.
  const chip = (
    <View style={[styles.chip, styles[size], styles[tone], style]}>
      <TandryText style={[styles[`${size}Label`], styles[`${tone}Label`]]}>{label}</TandryText>
    </View>
  );
  // `selected` only matters for a pressable chip, where it is announced by screen readers. It
  // doesn't change the look.
  if (!onPress) return chip;
  return (
    <AccessiblePressable onPress={onPress} accessibilityState={{ selected }} style={styles.pressable}>
      {chip}
    </AccessiblePressable>
  );
}

/**
 * `pressable` sets no height, so it gets the minimum of 48, with the lower chip centered in it.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    chip: { alignSelf: 'flex-start', borderRadius: figmaRadii.chip },
    medium: { paddingVertical: 4, paddingHorizontal: 10 },
    small: { paddingVertical: 2, paddingHorizontal: 8 },
    pressable: { alignSelf: 'flex-start', justifyContent: 'center' },

    neutral: { backgroundColor: colors.selectedSurface },
    success: { backgroundColor: colors.successSurface },
    warning: { backgroundColor: colors.warningSurface },
    outline: { backgroundColor: 'transparent', borderWidth: 1, borderColor: colors.border },

    mediumLabel: { ...figmaType.overline, letterSpacing: 0 },
    smallLabel: figmaType.micro,
    neutralLabel: { color: colors.primary },
    successLabel: { color: colors.success },
    warningLabel: { color: colors.warning },
    outlineLabel: { color: colors.muted },
  });
