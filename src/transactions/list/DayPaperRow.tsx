import { memo } from 'react';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme } from '@/src/design/appearance';
import { categoryTile } from '@/src/design/categoryTile';
import { SwipeableRow } from '@/src/design/SwipeableRow';
import { TransactionRow } from '@/src/design/TransactionRow';
import type { Account, Category, Transaction } from '@/src/ledger/records';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';
import type { ListedEntry } from './categoryParts';
import { DayStrip, type DayStripProps } from './DayStrip';
import { signedAmount } from './dayGroups';

interface DayPaperRowProps extends DayStripProps {
  row: ListedEntry;
  wallet: Account | undefined;
  category: Category | undefined;
  onOpen: (id: string) => void;
  /** What a swipe offers. */
  onArchive: (row: Transaction) => void;
}

export const DayPaperRow = memo(function DayPaperRow({
  row,
  wallet,
  category,
  onOpen,
  onArchive,
  ...strip
}: DayPaperRowProps) {
  const { colors, language } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const { id, title, kind, amount, partOf } = row;
  const whole = partOf && signedAmount('transfer', partOf, wallet?.currencyCode, language);
  const tile = categoryTile(category?.icon, category?.name || title, kind === 'income', colors);
  const inks = {
    expense: colors.expense,
    transfer: colors.primary,
    income: colors.income,
    refund: colors.income,
  };
  return (
    <DayStrip {...strip}>
      <SwipeableRow actionLabel={copy('archiveConfirm')} onAction={() => onArchive(row)}>
        <TransactionRow
          tile={<AppIcon name={tile.name} size={18} color={colors.text} />}
          tileColor={tile.color}
          title={title}
          meta={[whole ? tx('Phần của {{amount}}', { amount: whole }) : category?.name, wallet?.name]
            .filter(Boolean)
            .join(' · ')}
          amount={signedAmount(kind, amount, wallet?.currencyCode, language)}
          amountColor={inks[kind]}
          onPress={() => onOpen(id)}
        />
      </SwipeableRow>
    </DayStrip>
  );
});
