/*
 * Provides two pressable entries for menus: a wide row with a picture beside its text, and a
 * compact button with a symbol above its label. The row leaves its layout and press handling to
 * `TileRow` and supplies the content, whereas the shortcut builds its own layout. Both take their
 * styles from the same `makeStyles`.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { PaperArt } from './PaperArt';
import type { MobileColors } from './palettes';
import type { PaperArtId } from './paperAssets';
import { TandryText } from './TandryText';
import { TileRow } from './TileRow';
import { paperControl } from './tokens';

interface MenuRowProps {
  title: string;
  description?: string;
  /** The icon is only shown if there is no illustration. */
  icon?: IconName;
  /**
   * Takes precedence over `icon`. It also makes the tile behind it transparent, so the picture
   * appears without the lilac background.
   */
  illustration?: PaperArtId;
  onPress: () => void;
  disabled?: boolean;
}

/**
 * Without an illustration or an icon, the tile has no content but still gets the colored tile
 * style. An empty description is left out and takes no space.
 */
export function MenuRow({ title, description, icon, illustration, onPress, disabled = false }: MenuRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TileRow
      tile={
        illustration ? (
          <PaperArt id={illustration} style={styles.art} />
        ) : (
          icon && <AppIcon name={icon} size={22} />
        )
      }
      tileStyle={illustration ? styles.transparentTile : styles.tile}
      onPress={onPress}
      disabled={disabled}
      style={styles.row}
    >
      <TandryText style={styles.title}>{title}</TandryText>
      {description ? <TandryText style={styles.description}>{description}</TandryText> : null}
    </TileRow>
  );
}

interface ShortcutProps {
  label: string;
  /** A character or an icon element. */
  symbol: ReactNode;
  /**
   * Unlike the row, a shortcut has no disabled state, so the handler has to cope with a press at
   * any time.
   */
  onPress: () => void;
}

/** A button with a symbol above its label. */
export function Shortcut({ label, symbol, onPress }: ShortcutProps) {
  // React Native accepts plain strings only inside a text component, so a character is wrapped and
  // an element is rendered as it is. The circle is hidden from screen readers, which leaves the
  // label as the text to read.
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable onPress={onPress} style={styles.shortcut}>
      <View aria-hidden style={styles.symbolCircle}>
        {typeof symbol === 'string' ? <TandryText style={styles.symbol}>{symbol}</TandryText> : symbol}
      </View>
      <TandryText numberOfLines={2} style={styles.shortcutLabel}>
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

/**
 * `flex: 1` gives shortcuts in the same row equal widths. The label is limited to two lines, and
 * the minimum height keeps shortcuts with one and two lines equally high at normal font sizes.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { minHeight: paperControl.rowHeight, paddingVertical: 8 },
    art: { width: 36, height: 36 },
    transparentTile: { backgroundColor: 'transparent' },
    tile: { borderRadius: 14, backgroundColor: colors.pocketLilac },
    title: { color: colors.text, fontSize: 14, lineHeight: 21, fontWeight: '700' },
    description: { color: colors.muted, fontSize: 12, lineHeight: 18 },
    shortcut: {
      flex: 1,
      alignItems: 'center',
      gap: 9,
      minHeight: 102,
      paddingVertical: 10,
      paddingHorizontal: 4,
    },
    symbolCircle: {
      width: 52,
      height: 52,
      borderRadius: 22,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.surface,
    },
    symbol: { color: colors.link, fontSize: 23, fontWeight: '700' },
    shortcutLabel: {
      color: colors.text,
      fontSize: 12,
      lineHeight: 16,
      fontWeight: '700',
      textAlign: 'center',
    },
  });
