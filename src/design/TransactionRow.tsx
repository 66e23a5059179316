import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from './appearance';
import { fitFontSize } from './fitFontSize';
import { isTextLarge } from './isTextLarge';
import { getBackgroundStyle, getTextColorStyle, memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';
import { SelectIndicator } from './SelectIndicator';
import { TandryText } from './TandryText';
import { RowDetails, RowTitle, TileRow } from './TileRow';
import { figmaType } from './tokens';

interface TransactionRowProps {
  /** The content of the colored square next to the text, usually an icon. */
  tile: ReactNode;
  tileColor?: string;
  /** Shows a larger icon area, for a card with only one row. */
  hasLargeTile?: boolean;
  title: string;
  meta?: string;
  detailsColor?: string;
  /** The amount as formatted text. */
  amount: string;
  amountColor?: string;
  onPress?: () => void;
  /** An element below the amount. */
  children?: ReactNode;
  disabled?: boolean;
  /** If this is true or false, the row is a checkbox. */
  checked?: boolean;
  /** Screen readers read this text instead of the texts in the row. */
  label?: string;
}

export function TransactionRow({
  tile,
  tileColor,
  hasLargeTile = false,
  title,
  meta,
  detailsColor,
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
  const amountWidthShare = isTextLarge() ? 1 : maxAmountWidthShare;
  const maxAmountWidth = amountWidthShare * (Math.min(width, 720) - 72);
  return (
    <TileRow
      startElement={checked === undefined ? null : <SelectIndicator checked={checked} />}
      tile={tile}
      tileStyle={[styles.tile, hasLargeTile && styles.largeTile, getBackgroundStyle(tileColor)]}
      endElement={
        <View style={[styles.end, amountWidthShare === 1 && styles.ownLine]}>
          {/* Long amounts get a smaller font, so that no digit is cut off. */}
          <TandryText
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.5}
            style={[
              styles.amount,
              getTextColorStyle(amountColor),
              getFontSizeStyle(fitFontSize(amount, figmaType.amountRow.fontSize, maxAmountWidth)),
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
      <RowDetails style={getTextColorStyle(detailsColor)}>{meta}</RowDetails>
    </TileRow>
  );
}

/** The amount can use at most this share of the row's width. */
const maxAmountWidthShare = 0.42;

const getFontSizeStyle = memoizeStyle((fontSize: number) => ({ fontSize }));

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { minHeight: 44 },
    tile: { backgroundColor: colors.pocketCoral },
    largeTile: { width: 40, height: 40, borderRadius: 14 },
    end: { alignItems: 'flex-end', gap: 2, maxWidth: `${100 * maxAmountWidthShare}%`, marginLeft: 'auto' },
    ownLine: { maxWidth: '100%' },
    amount: { ...figmaType.amountRow, color: colors.text, fontVariant: ['tabular-nums'], textAlign: 'right' },
  });
