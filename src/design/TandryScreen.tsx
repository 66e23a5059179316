import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from './appearance';
import { spacing } from './kitTokens';
import type { MobileColors } from './palettes';
import { TandryScrollView } from './TandryScrollView';

/** The frame of a screen: its ground, and one scrolling column inside the safe area. */
export function TandryScreen({ children, onRefresh }: { children: ReactNode; onRefresh?: () => unknown }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.frame}>
      <TandryScrollView onRefresh={onRefresh} contentContainerStyle={styles.column}>
        {children}
      </TandryScrollView>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: { flex: 1, backgroundColor: colors.canvas },
    column: { paddingHorizontal: spacing.screen, paddingTop: 8, paddingBottom: 24 },
  });
