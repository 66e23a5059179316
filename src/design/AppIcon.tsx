import type MaterialCommunityIcons from '@expo/vector-icons/MaterialCommunityIcons';
import type { ComponentProps } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useMobileStyles } from './appearance';
import glyphs from './iconGlyphs.json';
import { memoizeStyle, textColorStyle } from './memoizeStyle';
import { type MobileColors, readableColor } from './palettes';

export type IconName = ComponentProps<typeof MaterialCommunityIcons>['name'];

const codes: Partial<Record<string, number>> = glyphs;

/** A decorative glyph: what it means is said by the control around it. */
export function AppIcon({ name, size = 24, color }: { name: IconName; size?: number; color?: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const code = codes[name];
  return (
    <Text
      aria-hidden
      accessible={false}
      allowFontScaling={false}
      selectable={false}
      style={[styles.icon, sized(size), textColorStyle(readableColor(color, colors))]}
    >
      {code ? String.fromCodePoint(code) : ''}
    </Text>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    icon: { fontFamily: 'TandryIcons', color: colors.link, textAlign: 'center', flexShrink: 0 },
  });

const sized = memoizeStyle((size: number) => ({
  width: size,
  height: size,
  fontSize: size,
  lineHeight: size,
}));
