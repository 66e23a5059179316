import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

interface ProgressBarProps {
  /** For a screen reader. Without it the bar is for the eyes alone: the words beside it say the same. */
  label?: string;
  now: number;
  total: number;
  /** What the counting starts at. */
  first?: number;
  color?: 'primary' | 'expense' | 'pocketBlue' | 'info';
}

/** How much of a whole is there. */
export function ProgressBar({ label, now, total, first = 0, color = 'primary' }: ProgressBarProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const share = total > 0 ? Math.min(1, Math.max(0, now / total)) : 0;
  // A browser takes the numbers only under these names.
  const told = { 'aria-valuemin': first, 'aria-valuemax': total, 'aria-valuenow': Math.min(now, total) };
  return (
    <View
      {...(label === undefined
        ? { 'aria-hidden': true }
        : { accessible: true, accessibilityRole: 'progressbar', accessibilityLabel: label, ...told })}
      style={styles.track}
    >
      <View style={[styles.filled, { width: `${share * 100}%`, backgroundColor: colors[color] }]} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    track: {
      alignSelf: 'stretch',
      height: 8,
      borderRadius: 4,
      overflow: 'hidden',
      backgroundColor: colors.selectedSurface,
    },
    filled: { height: '100%', borderRadius: 4 },
  });
