import { FlatList, type FlatListProps, StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { spacing } from './screenTokens';
import { TandryScrollView } from './TandryScrollView';

interface TandryListProps<Item> extends Omit<FlatListProps<Item>, 'onRefresh'> {
  onRefresh?: () => unknown;
}

/** A screen with a long list. Only the rows near the visible area are rendered. */
export function TandryList<Item>({ onRefresh, ...props }: TandryListProps<Item>) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.frame}>
      <FlatList
        initialNumToRender={12}
        // Renders fewer rows than usual, so that updates are fast.
        windowSize={5}
        contentContainerStyle={styles.column}
        renderScrollComponent={(scroll) => <TandryScrollView {...scroll} onRefresh={onRefresh} />}
        {...props}
      />
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: { flex: 1, backgroundColor: colors.canvas },
    column: { paddingHorizontal: spacing.screen, paddingTop: 8, paddingBottom: 24 },
  });
