import type { ReactNode, Ref } from 'react';
import { type ScrollView, StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { spacing } from './screenTokens';
import { TandryScrollView } from './TandryScrollView';

interface TandryScreenProps {
  children: ReactNode;
  onRefresh?: () => unknown;
  /** The scrolling column. */
  ref?: Ref<ScrollView>;
}

/** The frame of a screen: its ground, and one scrolling column inside the safe area. */
export function TandryScreen({ children, onRefresh, ref }: TandryScreenProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.frame}>
      <TandryScrollView ref={ref} onRefresh={onRefresh} contentContainerStyle={styles.column}>
        {children}
      </TandryScrollView>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: { flex: 1, backgroundColor: colors.canvas },
    // As high as the screen at least: what belongs at its foot stands there.
    column: { flexGrow: 1, paddingHorizontal: spacing.screen, paddingTop: 8, paddingBottom: 24 },
  });
