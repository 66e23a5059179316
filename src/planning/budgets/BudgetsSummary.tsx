import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { isTextLarge } from '@/src/design/isTextLarge';
import { PaperCard } from '@/src/design/managementComponents';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { isNearLimit, isOverLimit, type PocketFigures, sumOfPockets } from './budgetUsage';

interface PocketsSummaryProps {
  pockets: PocketFigures[];
  /** False until it is certain which pockets there are. */
  known: boolean;
}

/** All pockets together. */
export function PocketsSummary({ pockets, known }: PocketsSummaryProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const money = (amount: number | null) =>
    known && amount !== null ? formatMoney(amount, language, 'VND') : '—';
  const { limit, spent } = sumOfPockets(pockets);
  const used = limit > 0 && spent !== null ? Math.min(1, Math.max(0, spent / limit)) : 0;
  const full = pockets.filter(({ percent }) => isNearLimit(percent));
  const over = full.filter(isOverLimit).length;
  const near = full.length - over;
  return (
    <PaperCard style={styles.card}>
      <View style={styles.sums}>
        <View style={styles.sum}>
          <TandryText style={styles.caption}>Đã chi trong các túi</TandryText>
          <TandryText style={styles.amount}>{money(spent)}</TandryText>
        </View>
        <View style={[styles.sum, !isTextLarge() && styles.last]}>
          <TandryText style={styles.caption}>Tổng hạn mức</TandryText>
          <TandryText style={styles.amount}>{money(limit)}</TandryText>
        </View>
      </View>
      <View style={styles.track}>
        <View style={[styles.used, { width: `${Math.round(used * 100)}%` }]} />
      </View>
      {full.length > 0 ? (
        <View style={styles.warnings}>
          {near > 0 ? <Chip tone="warning" label={`${near} túi sắp chạm hạn mức`} /> : null}
          {over > 0 ? <Chip tone="warning" label={`${over} túi vượt hạn mức`} /> : null}
        </View>
      ) : null}
    </PaperCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 12, paddingVertical: 16, paddingHorizontal: 16 },
    sums: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 12 },
    sum: { gap: 2 },
    last: { alignItems: 'flex-end' },
    caption: { ...figmaType.bodySmall, color: colors.muted },
    amount: { ...figmaType.amountLarge, color: colors.text, fontVariant: ['tabular-nums'] },
    warnings: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    track: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: colors.elevated },
    used: { height: 8, borderRadius: 4, backgroundColor: colors.primary },
  });
