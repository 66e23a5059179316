import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { categoryTile } from '@/src/design/categoryTile';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { dateText } from '@/src/i18n/dateText';
import type { Category, Transaction } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { IconTile, PaperCard } from '../flowKit';
import { dayLabel, signedAmount } from '../list/dayGroups';

interface ExpenseCardProps {
  expense: Transaction;
  category: Category | undefined;
  currency: string;
}

/** The expense that money comes back of. */
export function ExpenseCard({ expense, category, currency }: ExpenseCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const timeZone = useTimeZone();
  const { title, kind, amount, occurredAt } = expense;
  const tile = categoryTile(category?.icon, category?.name ?? title, false, colors);
  const day = dayAt(occurredAt, timeZone);
  const label = dayLabel(day, language, day === dayAt(new Date(), timeZone));
  const time = dateText(new Date(occurredAt), language, timeZone, 'time');
  return (
    <PaperCard style={styles.card}>
      <IconTile icon={tile.name} color={tile.color} />
      <View style={styles.words}>
        <View style={styles.line}>
          <TandryText numberOfLines={1} style={styles.title}>
            {title}
          </TandryText>
          <TandryText style={styles.amount}>{signedAmount(kind, amount, currency, language)}</TandryText>
        </View>
        <TandryText numberOfLines={1} style={styles.meta}>
          {[category?.name, `${label} ${time}`].filter(Boolean).join(' · ')}
        </TandryText>
      </View>
    </PaperCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 14 },
    words: { flex: 1, minWidth: 1 },
    line: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
    title: { ...figmaType.bodyStrong, flex: 1, minWidth: 1, color: colors.text },
    amount: { ...figmaType.amountRow, color: colors.expense, fontVariant: ['tabular-nums'] },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
