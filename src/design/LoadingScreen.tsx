/*
 * Fills the available space with the canvas color and a centered spinner, whose label is given to
 * screen readers but not displayed as text.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';

/** A full screen that shows only a loading spinner. */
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
