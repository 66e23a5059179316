import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { categoryTile } from '@/src/design/categoryTile';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TransactionRow } from '@/src/design/TransactionRow';
import { dateText } from '@/src/i18n/dateText';
import { useTranslation } from '@/src/i18n/translator';
import type { Category, Transaction } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';
import { ErrorLine } from '../flowKit';
import { signedAmount } from '../list/dayGroups';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';
import type { InboxEntry } from './reviewInbox';

interface ReviewCardProps {
  entry: InboxEntry;
  category: Category | undefined;
  /** Where the entry most likely belongs. */
  suggestions: Category[];
  currency: string;
  timeZone: string;
  /** Why its category could not be changed. */
  failure: string | null;
  onOpen: (id: string) => void;
  onAssign: (item: Transaction, categoryId: string) => void;
  /** To choose from all categories. */
  onChoose: (item: Transaction) => void;
  onKeep: (item: Transaction) => void;
  onMerge: (item: Transaction) => void;
}

export const ReviewCard = memo(function ReviewCard({
  entry: { item, reason, partner },
  category,
  suggestions,
  currency,
  timeZone,
  failure,
  onOpen,
  onAssign,
  onChoose,
  onKeep,
  onMerge,
}: ReviewCardProps) {
  const { colors, language } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx, money } = useTransactionCopy();
  const { t } = useTranslation('common');
  const { id, title, kind, amount, occurredAt } = item;
  const income = kind === 'income';
  const timeOf = (instant: string) => dateText(new Date(instant), 'vi', timeZone, 'time');
  const [, month, day] = dayAt(occurredAt, timeZone).split('-').map(Number);
  const tile = partner
    ? categoryTile(category?.icon, category?.name ?? title, income, colors)
    : { ...categoryTile(null, '', income, colors), name: 'dots-horizontal' as const };
  const meta = partner
    ? [category?.name, timeOf(occurredAt)]
    : [copy('uncategorized'), day && `${day}/${month}`];

  return (
    <View style={styles.card}>
      <ReceiptSheet style={styles.paper}>
        {partner ? (
          <Chip
            tone="warning"
            label={copy('dupWith', { time: timeOf(partner.occurredAt) })}
            style={styles.warning}
          />
        ) : null}
        <TransactionRow
          large
          tile={<AppIcon name={tile.name} size={18} color={colors.text} />}
          tileColor={tile.color}
          title={title}
          meta={meta.filter(Boolean).join(' · ')}
          amount={signedAmount(kind, amount, currency, language)}
          amountColor={income ? colors.income : colors.expense}
          label={[title, reason, money(amount, currency)].join(', ')}
          onPress={() => onOpen(id)}
        />
        <View style={styles.choices}>
          {partner ? (
            <>
              <Chip tone="outline" label={copy('keepBoth')} onPress={() => onKeep(item)} />
              <Chip tone="outline" label={copy('mergeOne')} onPress={() => onMerge(item)} />
            </>
          ) : (
            <>
              {suggestions.map((other) => (
                <Chip
                  key={other.id}
                  tone="outline"
                  label={other.name}
                  onPress={() => onAssign(item, other.id)}
                />
              ))}
              <Chip tone="outline" label={t('Khác…')} onPress={() => onChoose(item)} />
            </>
          )}
        </View>
        {failure ? <ErrorLine>{tx(failure)}</ErrorLine> : null}
      </ReceiptSheet>
    </View>
  );
});

const styles = StyleSheet.create({
  card: { paddingBottom: 12 },
  // The chips bring their own room for a finger.
  paper: { gap: 4, padding: 16, paddingBottom: 12 },
  warning: { marginBottom: 8 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
