import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaColors, figmaRadii, figmaType, paperControl } from './tokens';

interface FigmaButtonProps {
  label: string;
  onPress: () => void;
  variant?: 'primary' | 'secondary' | 'outline' | 'text' | 'coral';
  size?: 'large' | 'medium';
  icon?: IconName;
  disabled?: boolean;
  /** Work is under way: a spinner, and no second press. */
  busy?: boolean;
  fullWidth?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function FigmaButton({
  label,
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
  const ink = {
    primary: colors.onPrimary,
    secondary: colors.text,
    outline: colors.text,
    text: colors.primary,
    coral: figmaColors.primary,
  }[variant];
  const resting = disabled || busy;

  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={resting}
      accessibilityLabel={label}
      accessibilityState={{ busy }}
      style={[
        styles.button,
        styles[size],
        styles[variant],
        fullWidth && styles.fullWidth,
        resting && styles.resting,
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={ink} accessibilityLabel={label} />
      ) : (
        icon && <AppIcon name={icon} size={18} color={ink} />
      )}
      <TandryText style={[styles.label, styles[`${variant}Label`]]}>{label}</TandryText>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    button: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      maxWidth: '100%',
      paddingHorizontal: 20,
      borderRadius: figmaRadii.button,
    },
    large: { minHeight: paperControl.height },
    medium: { minHeight: paperControl.compactHeight },
    fullWidth: { alignSelf: 'stretch' },
    resting: { opacity: 0.5 },

    primary: { backgroundColor: colors.primary },
    secondary: { backgroundColor: colors.selectedSurface },
    outline: { backgroundColor: colors.paper, borderWidth: 1, borderColor: colors.border },
    text: { backgroundColor: 'transparent' },
    // For the plum card, which is the same in every theme.
    coral: { backgroundColor: figmaColors.pocketCoral },

    label: { ...figmaType.button, flexShrink: 1, textAlign: 'center' },
    primaryLabel: { color: colors.onPrimary },
    secondaryLabel: { color: colors.text },
    outlineLabel: { color: colors.text },
    textLabel: { color: colors.primary },
    coralLabel: { color: figmaColors.primary },
  });
