/*
 * Renders a short heading in capitals, in a muted or primary color. `Overline` passes its children
 * through `convertToUppercase`, which changes direct string children and returns elements as they
 * are, so text nested inside another component keeps its case.
 */
import { Children, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

/** Converts text to upper case. */
export const convertToUppercase = (children: ReactNode) =>
  Children.map(children, (child) => (typeof child === 'string' ? child.toUpperCase() : child));

/** A small heading in upper case above a group or title. */
export function Overline({ children, muted = true }: { children: ReactNode; muted?: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText style={muted ? styles.muted : styles.primary}>{convertToUppercase(children)}</TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    muted: { ...figmaType.overline, color: colors.muted },
    primary: { ...figmaType.overline, color: colors.primary },
  });
