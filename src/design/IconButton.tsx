/*
 * Shows a button that consists of an icon, with an optional dot in its corner. The variant
 * determines the icon color, the icon size and the shape of the button, while the label reaches
 * screen readers only.
 */
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

interface IconButtonProps {
  icon: IconName;
  /** The label for screen readers. It is not visible. */
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** Whether the panel that belongs to the button is open. */
  expanded?: boolean;
  /**
   * Each value needs an icon color below and a style of the same name in `makeStyles`.
   */
  variant?: 'plain' | 'surface' | 'onDark';
  /** Shows a dot, for example for unread notifications. */
  badge?: boolean;
}

export function IconButton({
  icon,
  label,
  onPress,
  disabled = false,
  expanded,
  variant = 'plain',
  badge = false,
}: IconButtonProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // The "onDark" variant has no background of its own, so its icon color has to stand out from
  // whatever is behind the button.
  const iconColor = { plain: colors.link, surface: colors.text, onDark: colors.onCamera }[variant];
  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={label}
      accessibilityState={{ expanded }}
      style={[styles.button, styles[variant]]}
    >
      <AppIcon name={icon} size={variant === 'plain' ? 24 : 22} color={iconColor} />
      {badge ? <View style={styles.badge} /> : null}
    </AccessiblePressable>
  );
}

/**
 * The plain variant has minimum sizes and can grow, while the other two are fixed circles whose
 * radius is half their width. The badge is positioned absolutely, so showing it doesn't move the
 * icon. Its border has the surface color, which separates the dot from the icon.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    button: { alignItems: 'center', justifyContent: 'center' },
    plain: { minWidth: 48, minHeight: 48, borderRadius: 16 },
    surface: {
      width: 44,
      height: 44,
      borderRadius: 22,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    onDark: { width: 48, height: 48, borderRadius: 24 },
    badge: {
      position: 'absolute',
      top: 8,
      right: 8,
      width: 9,
      height: 9,
      borderRadius: 5,
      borderWidth: 1.5,
      borderColor: colors.surface,
      backgroundColor: colors.expense,
    },
  });
