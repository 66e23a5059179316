import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { textColorStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/* What stands on a till receipt. */

interface PaperHeadingProps {
  title: string;
  meta: string;
  /** A chip. */
  children?: ReactNode;
}

export function PaperHeading({ title, meta, children }: PaperHeadingProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.heading}>
      <TandryText accessibilityRole="header" style={styles.title}>
        {title}
      </TandryText>
      <PaperNote>{meta}</PaperNote>
      {children ? <View style={styles.chip}>{children}</View> : null}
    </View>
  );
}

export function PaperNote({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.note}>{children}</TandryText>;
}

interface PaperLineProps {
  label: string;
  amount: string;
  /** What the lines above add up to. */
  total?: boolean;
  ink?: string;
}

export function PaperLine({ label, amount, total = false, ink }: PaperLineProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.line}>
      <TandryText style={[styles.label, total && figmaType.titleSection]}>{label}</TandryText>
      <TandryText style={[styles.amount, total && figmaType.amountLarge, textColorStyle(ink)]}>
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
    // A long amount in large letters goes below it.
    label: { ...figmaType.bodyStrong, flexGrow: 1, flexShrink: 1, flexBasis: '40%', color: colors.text },
    amount: {
      ...figmaType.bodyStrong,
      marginLeft: 'auto',
      color: colors.text,
      fontVariant: ['tabular-nums'],
    },
  });
