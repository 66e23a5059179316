/*
 * Draws the buttons of the navigation bar: tabs with an icon or a letter, and the raised camera
 * button. Both kinds share one style sheet, built from the colors of the current theme, and use
 * the same font limit and bottom padding so that their labels line up. The buttons hold no state:
 * the parent passes in the selection and the press handlers.
 */
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { mobileLayout } from '@/src/design/legacyTokens';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/** The camera button is this much higher than the navigation bar. */
export const cameraButtonOverhang = 22;

/** Larger labels would not fit into the navigation bar. */
const maxFontScale = 1.3;

interface DockTabProps {
  label: string;
  selected: boolean;
  onPress: () => void;
  icon?: IconName;
  /** The first letter of the user's name. It is shown in place of an icon. */
  firstLetter?: string;
}

/**
 * `icon` and `firstLetter` are checked separately, so a caller should pass just one of them; both
 * would be drawn in the same small circle. The letter is hidden from screen readers, because
 * `label` already names the tab, and it doesn't grow with the system font size, because the circle
 * has a fixed size.
 */
export function DockTab({ label, selected, onPress, icon, firstLetter }: DockTabProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="tab"
      accessibilityState={{ selected }}
      accessibilityLabel={label}
      hitSlop={0}
      onPress={onPress}
      style={styles.tab}
    >
      <View
        style={[styles.iconCircle, firstLetter ? styles.avatar : null, selected && styles.selectedIconCircle]}
      >
        {icon ? <AppIcon name={icon} size={22} color={selected ? colors.onPrimary : colors.muted} /> : null}
        {firstLetter ? (
          <TandryText
            aria-hidden
            allowFontScaling={false}
            style={[styles.initial, selected && styles.selectedInitial]}
          >
            {firstLetter}
          </TandryText>
        ) : null}
      </View>
      <TandryText
        numberOfLines={1}
        maxFontSizeMultiplier={maxFontScale}
        style={selected ? styles.selectedLabel : styles.label}
      >
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

/**
 * Not a tab, so it has no selected state. Its label permanently uses the style of a selected one.
 */
export function CameraButton({ label, onPress }: { label: string; onPress: () => void }) {
  const { colors, theme, styles } = useMobileStyles(makeStyles);
  // In the dark theme, the usual icon color would be invisible on this button.
  const iconColor = theme === 'dark' ? colors.onCamera : colors.camera;
  // Without extra hit slop, the touch area ends at the button's own box and doesn't reach over the
  // tabs on either side.
  return (
    <AccessiblePressable
      accessibilityLabel={label}
      hitSlop={0}
      clipFeedback={false}
      onPress={onPress}
      style={styles.cameraButton}
    >
      <View style={styles.cameraCircle}>
        <AppIcon name="camera-outline" size={24} color={iconColor} />
      </View>
      <TandryText numberOfLines={1} maxFontSizeMultiplier={maxFontScale} style={styles.selectedLabel}>
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

const { dockHeight } = mobileLayout;
/**
 * Used by the tabs and the camera button. Different values would put their labels at different
 * heights.
 */
const labelMarginBottom = 8;

/**
 * The camera button is 22 higher than the bar, and `space-between` pushes its circle to the top
 * and its label to the bottom. Of the circle's 52, 22 therefore stand above the bar and 30 reach
 * into it. Each circle's radius must stay half of its width.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    tab: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'flex-end',
      gap: 2,
      height: dockHeight,
      paddingBottom: labelMarginBottom,
    },
    iconCircle: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
    avatar: { backgroundColor: colors.elevated },
    selectedIconCircle: { backgroundColor: colors.primary },
    initial: { ...figmaType.bodyStrong, color: colors.muted },
    selectedInitial: { color: colors.onPrimary },
    label: { ...figmaType.tab, color: colors.muted },
    selectedLabel: { ...figmaType.tabActive, color: colors.primary },

    cameraButton: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'space-between',
      height: dockHeight + cameraButtonOverhang,
      paddingBottom: labelMarginBottom,
    },
    cameraCircle: {
      width: 52,
      height: 52,
      borderRadius: 26,
      borderWidth: 4,
      alignItems: 'center',
      justifyContent: 'center',
      borderColor: colors.surface,
      backgroundColor: colors.pocketCoral,
      ...figmaShadow('camera'),
    },
  });
