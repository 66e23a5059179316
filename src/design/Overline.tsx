import { Children, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

/** Upper-cases the words themselves, accents kept; anything but words stays as it is. */
export const upperCased = (children: ReactNode) =>
  Children.map(children, (child) => (typeof child === 'string' ? child.toUpperCase() : child));

/** The small spaced line above a group. */
export function Overline({ children, muted = true }: { children: ReactNode; muted?: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={muted ? styles.muted : styles.primary}>{upperCased(children)}</TandryText>;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    muted: { ...figmaType.overline, color: colors.muted },
    primary: { ...figmaType.overline, color: colors.primary },
  });
