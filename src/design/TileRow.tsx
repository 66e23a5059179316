import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { AccessiblePressable, type AccessiblePressableProps } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { isTextLarge } from './isTextLarge';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { FlatField } from './TandryTextInput';
import { figmaRadii, figmaType, paperControl } from './tokens';

interface TileRowProps
  extends Pick<
    AccessiblePressableProps,
    'onPress' | 'disabled' | 'accessibilityRole' | 'accessibilityLabel' | 'accessibilityState'
  > {
  /** An element before the icon. */
  startElement?: ReactNode;
  /** The content of the colored square next to the text, usually an icon. */
  tile: ReactNode;
  tileStyle?: StyleProp<ViewStyle>;
  /** The lines of text next to the icon. */
  children: ReactNode;
  endElement?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The base of all rows: an icon, lines of text, and an optional element at the end. */
export function TileRow({
  startElement,
  tile,
  tileStyle,
  children,
  endElement,
  style,
  onPress,
  disabled,
  ...props
}: TileRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  const hasLargeText = isTextLarge();
  const rowStyle = [styles.row, hasLargeText && styles.wrapping, style];
  const rowContent = (
    <>
      {startElement}
      <View style={[styles.tile, tileStyle]}>{tile}</View>
      <View style={[styles.lines, hasLargeText && styles.widerLines]}>{children}</View>
      {endElement}
    </>
  );
  if (!onPress && !disabled) {
    return (
      <View {...props} style={rowStyle}>
        {rowContent}
      </View>
    );
  }
  return (
    <AccessiblePressable {...props} onPress={onPress} disabled={disabled} style={rowStyle}>
      {rowContent}
    </AccessiblePressable>
  );
}

interface RowTitleProps {
  /** The text of the title. It is cut off after `maxLines` lines. */
  children?: string;
  maxLines?: number;
  /** An input that is shown instead of the text. */
  input?: ReactNode;
  style?: StyleProp<TextStyle>;
}

export function RowTitle({ children, maxLines = 1, input, style }: RowTitleProps) {
  const { styles } = useMobileStyles(makeStyles);
  if (input) return <FlatField>{input}</FlatField>;
  return (
    <TandryText numberOfLines={maxLines} style={[styles.title, style]}>
      {children}
    </TandryText>
  );
}

/** A small line of text above or below the title. */
export function RowDetails({ children, style }: { children?: string; style?: StyleProp<TextStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  if (!children) return null;
  return (
    <TandryText numberOfLines={1} style={[styles.meta, style]}>
      {children}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    tile: {
      width: paperControl.iconSize,
      height: paperControl.iconSize,
      borderRadius: figmaRadii.tile,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    // Centers a single line of text next to the icon.
    lines: { flex: 1, minWidth: 1, minHeight: paperControl.iconSize, justifyContent: 'center' },
    // If the text is large, elements can move to the next line.
    wrapping: { flexWrap: 'wrap' },
    widerLines: { flexBasis: '55%' },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
