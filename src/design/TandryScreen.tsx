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
  /** Gives access to the scroll view inside the screen. */
  ref?: Ref<ScrollView>;
}

/** The layout of most screens: a background with a scroll view inside the safe area. */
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
    // The content is at least as high as the screen.
    column: { flexGrow: 1, paddingHorizontal: spacing.screen, paddingTop: 8, paddingBottom: 24 },
  });
