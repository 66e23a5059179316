import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

/** The moment before it is known what to show. */
export function LoadingScreen({ label }: { label: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.screen}>
      <ActivityIndicator color={colors.link} accessibilityLabel={label} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.canvas },
  });
