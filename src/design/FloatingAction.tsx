/*
 * Places a button at the bottom right above the content of a screen and hides it while the
 * keyboard is visible. The window width, the font scale and the safe area decide its position and
 * whether its label fits. The two exported helpers hold these rules as pure functions, so other
 * code can calculate the same values.
 */
import { StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { getContentMargin } from './contentWidth';
import { useKeyboardHeight } from './keyboard';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';

/** Returns the distance between the floating button and the bottom of the screen. */
export const floatingActionBottom = (fontScale: number, bottomInset: number): number =>
  Math.max(100, 88 + bottomInset + Math.max(0, fontScale - 1) * 80);

/** Whether the button shows only its icon, without a label. */
export const floatingActionIconOnly = (iconOnly: boolean, fontScale: number, windowWidth: number): boolean =>
  iconOnly || fontScale >= 1.5 || windowWidth < 360;

interface FloatingActionProps {
  label: string;
  onPress: () => void;
  icon?: IconName;
  iconOnly?: boolean;
}

/** The button for the main action of a screen. It floats above the content. */
export function FloatingAction({ label, onPress, icon = 'plus', iconOnly = false }: FloatingActionProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { fontScale, width } = useWindowDimensions();
  // The inset raises the button only once the sum exceeds the minimum of 100. With font scale 1
  // and no inset, 88 becomes 100. With font scale 1.5 and an inset of 34, the result is 88 + 34 +
  // 40 = 162.
  const { bottom } = useSafeAreaInsets();
  // All hooks have to run before the early return below, because React needs the same hooks in
  // each render.
  const isKeyboardVisible = useKeyboardHeight() > 0;
  if (isKeyboardVisible) return null;

  // At font scale 1, a window 360 wide still shows the label and one 359 wide doesn't. Screen
  // readers get the label in both cases.
  const showsIconOnly = floatingActionIconOnly(iconOnly, fontScale, width);
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityLabel={label}
      style={[
        styles.action,
        showsIconOnly ? styles.square : styles.labeled,
        createPositionStyle(floatingActionBottom(fontScale, bottom), getContentMargin(width)),
      ]}
    >
      <AppIcon name={icon} size={26} color={colors.onPrimary} />
      {showsIconOnly ? null : <TandryText style={styles.label}>{label}</TandryText>}
    </AccessiblePressable>
  );
}

const createPositionStyle = (bottom: number, right: number) => ({ bottom, right });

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
    labeled: { minHeight: 56, paddingHorizontal: 20 },
    square: { width: 56, height: 56 },
    label: { color: colors.onPrimary, fontSize: 14, fontWeight: '700' },
  });
