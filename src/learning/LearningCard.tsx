import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { figmaRadii, paperControl } from '@/src/design/tokens';

/** A card with the common style of the learning screens. */
export function LearningCard({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.card, style]}>{children}</View>;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      gap: 8,
      padding: paperControl.cardPadding,
      borderRadius: figmaRadii.card,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
  });
