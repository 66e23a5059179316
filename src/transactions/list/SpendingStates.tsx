import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

interface SpendingEmptyProps {
  title: string;
  body: string;
  /** If true, a picture of a receipt is shown. */
  art?: boolean;
  /** An icon that is shown if there is no picture. */
  tile?: ReactNode;
  action?: { label: string; onPress: () => void };
}

export function SpendingEmpty({ title, body, art = false, tile, action }: SpendingEmptyProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.empty}>
      {art ? <PaperArt id="receipt" style={styles.art} /> : <View style={styles.tile}>{tile}</View>}
      <TandryText style={styles.title}>{title}</TandryText>
      <TandryText style={styles.body}>{body}</TandryText>
      {action ? (
        <FigmaButton
          label={action.label}
          variant="outline"
          size="medium"
          onPress={action.onPress}
          style={styles.action}
        />
      ) : null}
    </View>
  );
}

const placeholderWidths = [
  { title: 140, details: 90 },
  { title: 110, details: 120 },
  { title: 160, details: 70 },
];

/** Gray shapes that are shown while the transactions are loading. */
export function SpendingSkeleton() {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View aria-hidden style={styles.days}>
      {[1, 2].map((day) => (
        <ReceiptSheet key={day} style={styles.day}>
          <View style={styles.heading}>
            <Skeleton width={110} height={10} />
            <Skeleton width={70} height={10} />
          </View>
          {placeholderWidths.map(({ title, details }) => (
            <View key={title} style={styles.row}>
              <Skeleton width={36} height={36} radius={figmaRadii.tile} />
              <View style={styles.texts}>
                <Skeleton width={title} height={9} />
                <Skeleton width={details} height={7} />
              </View>
              <Skeleton width={56} height={9} />
            </View>
          ))}
        </ReceiptSheet>
      ))}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    empty: { alignItems: 'center', gap: 8, paddingVertical: 24, paddingHorizontal: 12 },
    art: { width: 160, height: 160 },
    tile: {
      width: 52,
      height: 52,
      marginBottom: 4,
      borderRadius: 16,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.pocketBlue,
    },
    title: { ...figmaType.titleSection, color: colors.text, textAlign: 'center' },
    body: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    action: { marginTop: 8 },
    days: { gap: 16 },
    day: { padding: 16, paddingBottom: 20 },
    heading: { flexDirection: 'row', justifyContent: 'space-between', paddingBottom: 4 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
    texts: { flex: 1, gap: 8 },
  });
