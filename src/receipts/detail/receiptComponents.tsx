import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { getTextColorStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/* These components build a view that looks like a printed receipt. */

interface ReceiptHeadingProps {
  title: string;
  subtitle: string;
  /** The content below the subtitle, for example a status. */
  children?: ReactNode;
}

export function ReceiptHeading({ title, subtitle, children }: ReceiptHeadingProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.heading}>
      <TandryText accessibilityRole="header" style={styles.title}>
        {title}
      </TandryText>
      <ReceiptNote>{subtitle}</ReceiptNote>
      {children ? <View style={styles.chip}>{children}</View> : null}
    </View>
  );
}

export function ReceiptNote({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.note}>{children}</TandryText>;
}

interface ReceiptRowProps {
  label: string;
  amount: string;
  /** True for the total, which has larger text. */
  isTotal?: boolean;
  amountColor?: string;
}

export function ReceiptRow({ label, amount, isTotal = false, amountColor }: ReceiptRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.line}>
      <TandryText style={[styles.label, isTotal && figmaType.titleSection]}>{label}</TandryText>
      <TandryText style={[styles.amount, isTotal && figmaType.amountLarge, getTextColorStyle(amountColor)]}>
        {amount}
      </TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    heading: { alignItems: 'center', gap: 4 },
    title: { ...figmaType.display, alignSelf: 'stretch', color: colors.text, textAlign: 'center' },
    note: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    chip: { marginTop: 4 },
    line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 12 },
    // If a large amount doesn't fit next to the label, it moves to the next line.
    label: { ...figmaType.bodyStrong, flexGrow: 1, flexShrink: 1, flexBasis: '40%', color: colors.text },
    amount: {
      ...figmaType.bodyStrong,
      marginLeft: 'auto',
      color: colors.text,
      fontVariant: ['tabular-nums'],
    },
  });
