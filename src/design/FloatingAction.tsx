import { StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { columnMargin } from './contentWidth';
import { useKeyboardHeight } from './keyboard';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';

/** How far the button floats above the bottom edge: clear of the dock, which grows with the text. */
export const floatingActionBottom = (fontScale: number, bottomInset: number): number =>
  Math.max(100, 88 + bottomInset + Math.max(0, fontScale - 1) * 80);

/** Whether the label goes: by wish, or because it has no room. */
export const floatingActionIconOnly = (iconOnly: boolean, fontScale: number, windowWidth: number): boolean =>
  iconOnly || fontScale >= 1.5 || windowWidth < 360;

interface FloatingActionProps {
  label: string;
  onPress: () => void;
  icon?: IconName;
  iconOnly?: boolean;
}

/** A screen's main action, above its content and out of the way while someone types. */
export function FloatingAction({ label, onPress, icon = 'plus', iconOnly = false }: FloatingActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { fontScale, width } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const keyboardShown = useKeyboardHeight() > 0;
  if (keyboardShown) return null;

  const square = floatingActionIconOnly(iconOnly, fontScale, width);
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityLabel={label}
      style={[
        styles.action,
        square ? styles.square : styles.labelled,
        placed(floatingActionBottom(fontScale, bottom), columnMargin(width)),
      ]}
    >
      <AppIcon name={icon} size={26} color={colors.onPrimary} />
      {square ? null : <TandryText style={styles.label}>{label}</TandryText>}
    </AccessiblePressable>
  );
}

const placed = (bottom: number, right: number) => ({ bottom, right });

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    action: {
      position: 'absolute',
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      borderRadius: 18,
      backgroundColor: colors.primary,
    },
    labelled: { minHeight: 56, paddingHorizontal: 20 },
    square: { width: 56, height: 56 },
    label: { color: colors.onPrimary, fontSize: 14, fontWeight: '700' },
  });
