/*
 * Draws the top row of a lesson: a close button beside a progress bar with its text below. It
 * computes nothing itself; position, total and the finished label come from the parent, which must
 * keep them consistent with each other.
 */
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { IconButton } from '@/src/design/IconButton';
import { ProgressBar } from '@/src/design/ProgressBar';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperSpace } from '@/src/design/tokens';

interface LessonHeaderProps {
  /**
   * Counts from 1, because the progress bar starts at min 1. The first card therefore shows the
   * bar at its minimum.
   */
  current: number;
  total: number;
  /**
   * Serves as the bar's label and as the visible text, so a new value also triggers the live
   * region.
   */
  label: string;
  closeLabel: string;
  /**
   * Blocks the close button; the progress display is not affected.
   */
  disabled: boolean;
  onClose: () => void;
}

/** Shows the progress in the lesson and a close button. */
export function LessonHeader({ current, total, label, closeLabel, disabled, onClose }: LessonHeaderProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.header}>
      <IconButton icon="close" variant="surface" label={closeLabel} disabled={disabled} onPress={onClose} />
      <View style={styles.progress}>
        <ProgressBar label={label} min={1} value={current} max={total} />
        {/* Screen readers announce this text when the next card appears. */}
        <TandryText accessibilityLiveRegion="polite" numberOfLines={1} style={styles.label}>
          {label}
        </TandryText>
      </View>
    </View>
  );
}

/**
 * The row is limited to 720 and centred, like the action bar, so both line up on wide screens.
 * With flex: 1, the progress column fills the width that the button leaves.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    header: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 14,
      width: '100%',
      maxWidth: 720,
      alignSelf: 'center',
      paddingVertical: 8,
      paddingHorizontal: paperSpace.screen,
    },
    progress: { flex: 1, gap: 6, paddingTop: 4 },
    label: { ...figmaType.bodySmall, color: colors.muted },
  });
