import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { mobileLayout } from '@/src/design/legacyTokens';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/** How far the capture button rises above the dock. */
export const captureReach = 22;

/** The dock keeps its height, so its words cannot grow without end. */
const largestText = 1.3;

interface DockTabProps {
  label: string;
  selected: boolean;
  onPress: () => void;
  icon?: IconName;
  /** In place of an icon: the person's own. */
  initial?: string;
}

export function DockTab({ label, selected, onPress, icon, initial }: DockTabProps) {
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
      <View style={[styles.disc, initial ? styles.avatar : null, selected && styles.selectedDisc]}>
        {icon ? <AppIcon name={icon} size={22} color={selected ? colors.onPrimary : colors.muted} /> : null}
        {initial ? (
          <TandryText
            aria-hidden
            allowFontScaling={false}
            style={[styles.initial, selected && styles.selectedInitial]}
          >
            {initial}
          </TandryText>
        ) : null}
      </View>
      <TandryText
        numberOfLines={1}
        maxFontSizeMultiplier={largestText}
        style={selected ? styles.selectedLabel : styles.label}
      >
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

export function CaptureButton({ label, onPress }: { label: string; onPress: () => void }) {
  const { colors, theme, styles } = useMobileStyles(makeStyles);
  // On the deep coral of the dark theme the camera's own colour cannot be seen.
  const ink = theme === 'dark' ? colors.onCamera : colors.camera;
  return (
    <AccessiblePressable
      accessibilityLabel={label}
      hitSlop={0}
      clipFeedback={false}
      onPress={onPress}
      style={styles.capture}
    >
      <View style={styles.shutter}>
        <AppIcon name="camera-outline" size={24} color={ink} />
      </View>
      <TandryText numberOfLines={1} maxFontSizeMultiplier={largestText} style={styles.selectedLabel}>
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

const { dockHeight } = mobileLayout;
const belowLabel = 8;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    tab: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'flex-end',
      gap: 2,
      height: dockHeight,
      paddingBottom: belowLabel,
    },
    disc: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
    avatar: { backgroundColor: colors.elevated },
    selectedDisc: { backgroundColor: colors.primary },
    initial: { ...figmaType.bodyStrong, color: colors.muted },
    selectedInitial: { color: colors.onPrimary },
    label: { ...figmaType.tab, color: colors.muted },
    selectedLabel: { ...figmaType.tabActive, color: colors.primary },

    capture: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'space-between',
      height: dockHeight + captureReach,
      paddingBottom: belowLabel,
    },
    shutter: {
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
