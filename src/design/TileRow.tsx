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
  /** Stands before the tile. */
  before?: ReactNode;
  /** Lies on the tile, usually an icon. */
  tile: ReactNode;
  tileStyle?: StyleProp<ViewStyle>;
  /** The lines beside the tile. */
  children: ReactNode;
  end?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/**
 * The body of every row: a tile, a few lines, something at the end. The kits give it their measures. Without `onPress`
 * it is plain paper, unless it is `disabled`: then it is a button that rests.
 */
export function TileRow({
  before,
  tile,
  tileStyle,
  children,
  end,
  style,
  onPress,
  disabled,
  ...props
}: TileRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  const large = isTextLarge();
  const rowStyle = [styles.row, large && styles.wrapping, style];
  const content = (
    <>
      {before}
      <View style={[styles.tile, tileStyle]}>{tile}</View>
      <View style={[styles.lines, large && styles.widerLines]}>{children}</View>
      {end}
    </>
  );
  if (!onPress && !disabled) {
    return (
      <View {...props} style={rowStyle}>
        {content}
      </View>
    );
  }
  return (
    <AccessiblePressable {...props} onPress={onPress} disabled={disabled} style={rowStyle}>
      {content}
    </AccessiblePressable>
  );
}

interface RowTitleProps {
  /** What the row is about, cut at its last line. */
  children?: string;
  lines?: number;
  /** An input in its place, drawn flat. */
  input?: ReactNode;
  style?: StyleProp<TextStyle>;
}

export function RowTitle({ children, lines = 1, input, style }: RowTitleProps) {
  const { styles } = useMobileStyles(makeStyles);
  if (input) return <FlatField>{input}</FlatField>;
  return (
    <TandryText numberOfLines={lines} style={[styles.title, style]}>
      {children}
    </TandryText>
  );
}

/** The small line above or below the title; nothing when there is nothing to say. */
export function RowMeta({ children, style }: { children?: string; style?: StyleProp<TextStyle> }) {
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
    // A single line stands in the middle of the tile, also where many lines begin at its top.
    lines: { flex: 1, minWidth: 1, minHeight: paperControl.iconSize, justifyContent: 'center' },
    // What leaves the lines less than half of the row goes below them.
    wrapping: { flexWrap: 'wrap' },
    widerLines: { flexBasis: '55%' },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
