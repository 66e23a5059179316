/*
 * Wraps its children in a full-width, rounded paper background with a shadow, and lets the
 * caller's `style` override the card's own values.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useMobileStyles } from './appearance';
import { figmaShadow } from './figmaShadow';
import type { MobileColors } from './palettes';
import { figmaRadii } from './tokens';

/** A card with a shadow for a list of rows. */
export function PaperCard({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.card, style]}>{children}</View>;
}

/**
 * The shadow is spread last, so its keys win over equal keys listed above it.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      alignSelf: 'stretch',
      paddingVertical: 6,
      paddingHorizontal: 8,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
  });
