import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { fittingSize } from './fittingSize';
import { backgroundOf, inkOf, keptStyle } from './keptStyle';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaRadii, figmaType, paperControl } from './tokens';

interface TransactionRowProps {
  /** What lies on the leading tile, usually an icon of 18. */
  tile: ReactNode;
  tileColor?: string;
  title: string;
  meta?: string;
  /** Formatted by the caller. */
  amount: string;
  amountColor?: string;
  onPress?: () => void;
}

export function TransactionRow({
  tile,
  tileColor,
  title,
  meta,
  amount,
  amountColor,
  onPress,
}: TransactionRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { width } = useWindowDimensions();
  const room = amountShare * (Math.min(width, 720) - 72);
  return (
    <AccessiblePressable onPress={onPress} disabled={!onPress} style={styles.row}>
      <View style={[styles.tile, backgroundOf(tileColor)]}>{tile}</View>
      <View style={styles.words}>
        <TandryText numberOfLines={1} style={styles.title}>
          {title}
        </TandryText>
        {meta ? (
          <TandryText numberOfLines={1} style={styles.meta}>
            {meta}
          </TandryText>
        ) : null}
      </View>
      {/* An amount cut short would read as another one: it gets smaller instead, also when the system font is large. */}
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.5}
        style={[
          styles.amount,
          inkOf(amountColor),
          sized(fittingSize(amount, figmaType.amountRow.fontSize, room)),
        ]}
      >
        {amount}
      </TandryText>
    </AccessiblePressable>
  );
}

/** The most of a row that its amount may take. */
const amountShare = 0.42;

const sized = keptStyle((fontSize: number) => ({ fontSize }));

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
    tile: {
      width: paperControl.iconSize,
      height: paperControl.iconSize,
      borderRadius: figmaRadii.tile,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.pocketCoral,
    },
    words: { flexGrow: 1, flexShrink: 1, flexBasis: 0, minWidth: 1 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
    amount: {
      ...figmaType.amountRow,
      color: colors.text,
      fontVariant: ['tabular-nums'],
      maxWidth: `${100 * amountShare}%`,
      textAlign: 'right',
    },
  });
