import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from './appearance';
import { fitFontSize } from './fitFontSize';
import { isTextLarge } from './isTextLarge';
import { backgroundStyle, memoizeStyle, textColorStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';
import { SelectIndicator } from './SelectIndicator';
import { TandryText } from './TandryText';
import { RowMeta, RowTitle, TileRow } from './TileRow';
import { figmaType } from './tokens';

interface TransactionRowProps {
  /** What lies on the leading tile, usually an icon of 18. */
  tile: ReactNode;
  tileColor?: string;
  /** A larger tile, for a row that has a card to itself. */
  large?: boolean;
  title: string;
  meta?: string;
  metaColor?: string;
  /** Formatted by the caller. */
  amount: string;
  amountColor?: string;
  onPress?: () => void;
  /** Below the amount. */
  children?: ReactNode;
  disabled?: boolean;
  /** For a list in which rows are ticked: the row is a checkbox then, with its mark in front. */
  checked?: boolean;
  /** What a screen reader says in place of all that stands in the row. */
  label?: string;
}

export function TransactionRow({
  tile,
  tileColor,
  large = false,
  title,
  meta,
  metaColor,
  amount,
  amountColor,
  onPress,
  children,
  disabled = !onPress,
  checked,
  label,
}: TransactionRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { width } = useWindowDimensions();
  const share = isTextLarge() ? 1 : amountShare;
  const room = share * (Math.min(width, 720) - 72);
  return (
    <TileRow
      before={checked === undefined ? null : <SelectIndicator checked={checked} />}
      tile={tile}
      tileStyle={[styles.tile, large && styles.largeTile, backgroundStyle(tileColor)]}
      end={
        <View style={[styles.end, share === 1 && styles.ownLine]}>
          {/* An amount cut short would read as another one: it gets smaller instead, also when the system font is large. */}
          <TandryText
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.5}
            style={[
              styles.amount,
              textColorStyle(amountColor),
              sized(fitFontSize(amount, figmaType.amountRow.fontSize, room)),
            ]}
          >
            {amount}
          </TandryText>
          {children}
        </View>
      }
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={label}
      {...(checked !== undefined && { accessibilityRole: 'checkbox', accessibilityState: { checked } })}
      style={styles.row}
    >
      <RowTitle>{title}</RowTitle>
      <RowMeta style={textColorStyle(metaColor)}>{meta}</RowMeta>
    </TileRow>
  );
}

/** The most of a row that its amount may take; below the title it has all of it. */
const amountShare = 0.42;

const sized = memoizeStyle((fontSize: number) => ({ fontSize }));

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { minHeight: 44 },
    tile: { backgroundColor: colors.pocketCoral },
    largeTile: { width: 40, height: 40, borderRadius: 14 },
    end: { alignItems: 'flex-end', gap: 2, maxWidth: `${100 * amountShare}%`, marginLeft: 'auto' },
    ownLine: { maxWidth: '100%' },
    amount: { ...figmaType.amountRow, color: colors.text, fontVariant: ['tabular-nums'], textAlign: 'right' },
  });
