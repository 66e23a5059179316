/*
 * Draws an icon as a single character of an icon font. The name is looked up in a JSON table of
 * code points, and the result is put into a square text box of the requested size.
 */
import type MaterialCommunityIcons from '@expo/vector-icons/MaterialCommunityIcons';
import type { ComponentProps } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useMobileStyles } from './appearance';
import glyphs from './iconGlyphs.json';
import { getTextColorStyle, memoizeStyle } from './memoizeStyle';
import { getReadableColor, type MobileColors } from './palettes';

export type IconName = ComponentProps<typeof MaterialCommunityIcons>['name'];

/**
 * `Partial` makes a missing name show up as undefined. Such an icon is drawn as an empty box that
 * still takes up its space.
 */
const glyphCodes: Partial<Record<string, number>> = glyphs;

/** A decorative icon. Screen readers ignore it, so the element around it needs a label. */
export function AppIcon({ name, size = 24, color }: { name: IconName; size?: number; color?: string }) {
  // Font scaling is off, so the character can't outgrow its fixed box. The color style comes last
  // and can replace the link color.
  const { colors, styles } = useMobileStyles(makeStyles);
  const glyphCode = glyphCodes[name];
  return (
    <Text
      aria-hidden
      accessible={false}
      allowFontScaling={false}
      selectable={false}
      style={[styles.icon, getIconSizeStyle(size), getTextColorStyle(getReadableColor(color, colors))]}
    >
      {glyphCode ? String.fromCodePoint(glyphCode) : ''}
    </Text>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    icon: { fontFamily: 'TandryIcons', color: colors.link, textAlign: 'center', flexShrink: 0 },
  });

const getIconSizeStyle = memoizeStyle((size: number) => ({
  width: size,
  height: size,
  fontSize: size,
  lineHeight: size,
}));
