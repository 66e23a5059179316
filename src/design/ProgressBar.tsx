import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

interface ProgressBarProps {
  /** The label for screen readers. Without a label, they ignore the progress bar. */
  label?: string;
  value: number;
  max: number;
  /** The lowest possible value, for screen readers. */
  min?: number;
  color?: 'primary' | 'expense' | 'pocketBlue' | 'info';
}

export function ProgressBar({ label, value, max, min = 0, color = 'primary' }: ProgressBarProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const filledFraction = max > 0 ? Math.min(1, Math.max(0, value / max)) : 0;
  // In browsers, these attributes tell screen readers the current value.
  const ariaValues = { 'aria-valuemin': min, 'aria-valuemax': max, 'aria-valuenow': Math.min(value, max) };
  return (
    <View
      {...(label === undefined
        ? { 'aria-hidden': true }
        : { accessible: true, accessibilityRole: 'progressbar', accessibilityLabel: label, ...ariaValues })}
      style={styles.track}
    >
      <View style={[styles.filled, { width: `${filledFraction * 100}%`, backgroundColor: colors[color] }]} />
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
