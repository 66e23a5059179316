import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';

interface ShareBarProps {
  part: number;
  whole: number;
  /** The colour of the filled part, by its name in the palette. */
  color?: 'primary' | 'expense' | 'pocketBlue' | 'info';
}

/** How much of a whole is there. It is told in words beside it. */
export function ShareBar({ part, whole, color = 'primary' }: ShareBarProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const width = `${Math.min(100, (part / whole) * 100)}%` as const;
  return (
    <View aria-hidden style={styles.track}>
      <View style={[styles.part, { width, backgroundColor: colors[color] }]} />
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
    part: { height: 8, borderRadius: 4 },
  });
