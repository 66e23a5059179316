/*
 * Adds the colors, sizes and variants of the design to `LabelButton`, which does the rendering and
 * handles presses. The variant selects the text color and the background separately, and both
 * `disabled` and `busy` dim the button.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import type { IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { LabelButton } from './LabelButton';
import type { MobileColors } from './palettes';
import { figmaColors, figmaRadii, figmaType, paperControl } from './tokens';

interface FigmaButtonProps {
  label: string;
  /** Screen readers read this text instead of the label. */
  accessibilityLabel?: string;
  onPress: () => void;
  /**
   * Each variant needs an entry in the text color table and a style with the same name in
   * `makeStyles`.
   */
  variant?: 'primary' | 'secondary' | 'outline' | 'text' | 'coral';
  size?: 'large' | 'medium';
  icon?: IconName;
  disabled?: boolean;
  /** Shows a spinner and disables the button. */
  busy?: boolean;
  fullWidth?: boolean;
  /**
   * Applied last, so it can override the size, the variant and even the dimming.
   */
  style?: StyleProp<ViewStyle>;
}

export function FigmaButton({
  label,
  accessibilityLabel = label,
  onPress,
  variant = 'primary',
  size = 'large',
  icon,
  disabled = false,
  busy = false,
  fullWidth = false,
  style,
}: FigmaButtonProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // `textColor` also colors the icon and the spinner. The coral variant takes its color from
  // `figmaColors`, so its text doesn't depend on the colors of the current theme.
  const textColor = {
    primary: colors.onPrimary,
    secondary: colors.text,
    outline: colors.text,
    text: colors.primary,
    coral: figmaColors.primary,
  }[variant];

  return (
    <LabelButton
      label={label}
      accessibilityLabel={accessibilityLabel}
      labelStyle={figmaType.button}
      textColor={textColor}
      icon={icon}
      busy={busy}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.button,
        styles[size],
        styles[variant],
        fullWidth && styles.fullWidth,
        (disabled || busy) && styles.inactive,
        style,
      ]}
    />
  );
}

/**
 * The names of the sizes and variants are used as keys (`styles[size]`, `styles[variant]`), so
 * they share one namespace with the other styles. Renaming a style here means renaming the prop
 * value too.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    button: { gap: 8, maxWidth: '100%', paddingHorizontal: 20, borderRadius: figmaRadii.button },
    large: { minHeight: paperControl.height },
    medium: { minHeight: paperControl.compactHeight },
    fullWidth: { alignSelf: 'stretch' },
    inactive: { opacity: 0.5 },

    primary: { backgroundColor: colors.primary },
    secondary: { backgroundColor: colors.selectedSurface },
    outline: { backgroundColor: colors.paper, borderWidth: 1, borderColor: colors.border },
    text: { backgroundColor: 'transparent' },
    // The color of buttons on plum-colored cards.
    coral: { backgroundColor: figmaColors.pocketCoral },
  });
