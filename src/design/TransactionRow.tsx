import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { backgroundOf, inkOf } from './keptStyle';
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
      {/* An amount cut short would read as another one: a large system font makes it smaller instead. */}
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.5}
        style={[styles.amount, inkOf(amountColor)]}
      >
        {amount}
      </TandryText>
    </AccessiblePressable>
  );
}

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
      maxWidth: '42%',
      textAlign: 'right',
    },
  });
