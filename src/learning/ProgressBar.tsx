import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';

interface ProgressBarProps {
  label: string;
  now: number;
  total: number;
  /** What the counting starts at. */
  first?: number;
}

export function ProgressBar({ label, now, total, first = 0 }: ProgressBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  const share = total > 0 ? Math.min(1, Math.max(0, now / total)) : 0;
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel={label}
      aria-valuemin={first}
      aria-valuemax={total}
      aria-valuenow={now}
      style={styles.track}
    >
      <View style={[styles.filled, { width: `${share * 100}%` }]} />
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
    filled: { height: '100%', borderRadius: 4, backgroundColor: colors.primary },
  });
