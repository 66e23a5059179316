import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Skeleton } from '@/src/design/Skeleton';
import { figmaRadii } from '@/src/design/tokens';

/** The width of a budget's card on the home page. */
export const budgetCardWidth = 148;

export function BudgetCardSkeleton() {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.card}>
      <Skeleton width={32} height={32} radius={figmaRadii.tile} />
      <Skeleton width={64} height={8} />
      <Skeleton width={92} height={14} />
      <Skeleton width={116} height={4} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      width: budgetCardWidth,
      height: 188,
      justifyContent: 'flex-end',
      gap: 10,
      padding: 14,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: figmaRadii.card,
      borderBottomRightRadius: 12,
      backgroundColor: colors.surface,
    },
  });
