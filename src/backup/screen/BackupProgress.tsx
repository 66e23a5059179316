import { useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';

/** An animated progress bar without a percentage. */
export function BackupProgress() {
  const { styles } = useMobileStyles(makeStyles);
  const [progress] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const animation = Animated.loop(
      Animated.timing(progress, { toValue: 1, duration: 1100, useNativeDriver: false }),
    );
    animation.start();
    return animation.stop;
  }, [progress]);
  const barWidth = progress.interpolate({ inputRange: [0, 1], outputRange: ['8%', '100%'] });
  return (
    <View aria-hidden style={styles.track}>
      <Animated.View style={[styles.bar, { width: barWidth }]} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    track: { height: 6, overflow: 'hidden', borderRadius: 3, backgroundColor: colors.elevated },
    bar: { height: 6, borderRadius: 3, backgroundColor: colors.primary },
  });
