import { useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';

/** A bar that runs for as long as it is there. Nobody knows how long that will be. */
export function BackupProgress() {
  const { styles } = useMobileStyles(makeStyles);
  const [run] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const loop = Animated.loop(Animated.timing(run, { toValue: 1, duration: 1100, useNativeDriver: false }));
    loop.start();
    return loop.stop;
  }, [run]);
  const width = run.interpolate({ inputRange: [0, 1], outputRange: ['8%', '100%'] });
  return (
    <View aria-hidden style={styles.track}>
      <Animated.View style={[styles.fill, { width }]} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    track: { height: 6, overflow: 'hidden', borderRadius: 3, backgroundColor: colors.elevated },
    fill: { height: 6, borderRadius: 3, backgroundColor: colors.primary },
  });
