import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { inkOf } from '@/src/design/keptStyle';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { dateText } from '@/src/i18n/dateText';
import type { Transaction } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { signedAmount } from '../list/dayGroups';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';
import type { TransactionReceipt } from './useTransactionReceipt';

interface TransactionPaperProps {
  transaction: Transaction;
  /** Of its wallet. */
  currency: string | undefined;
  receipt: TransactionReceipt;
}

/** The transaction as a till receipt, with its items when a receipt tells them. */
export function TransactionPaper({ transaction, currency = 'VND', receipt }: TransactionPaperProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx, money } = useTransactionCopy();
  const timeZone = useTimeZone();
  const { title, kind, amount, occurredAt } = transaction;
  const { exists, stored, asking, items } = receipt;

  const day = dayAt(occurredAt, timeZone).split('-').reverse().join('/');
  const time = dateText(new Date(occurredAt), language, timeZone, 'time');
  const shop = stored?.merchant === title ? null : stored?.merchant;
  const ink = kind === 'expense' || kind === 'income' ? colors[kind] : colors.primary;

  return (
    <ReceiptSheet style={styles.paper}>
      <View style={styles.heading}>
        <TandryText accessibilityRole="header" style={styles.title}>
          {title}
        </TandryText>
        <TandryText style={styles.meta}>{[day, time, shop].filter(Boolean).join(' · ')}</TandryText>
        {exists ? (
          <Chip tone="success" size="small" label={copy('matchedReceipt')} style={styles.chip} />
        ) : null}
      </View>
      {items.length > 0 ? (
        <>
          <ReceiptDivider />
          {items.map(({ id, name, quantity, total }) => (
            <View key={id} style={styles.row}>
              <TandryText style={styles.name}>
                {quantity === 1 ? name : `${name} × ${String(quantity).replace('.', ',')}`}
              </TandryText>
              <TandryText style={styles.amount}>{money(total, currency)}</TandryText>
            </View>
          ))}
        </>
      ) : null}
      {asking && stored && !stored.lineItems ? (
        <TandryText style={styles.meta}>{tx('Đang tải chi tiết hoá đơn…')}</TandryText>
      ) : null}
      <ReceiptDivider />
      <View style={styles.row}>
        <TandryText style={styles.totalLabel}>{tx('Tổng cộng')}</TandryText>
        <TandryText style={[styles.total, inkOf(ink)]}>
          {signedAmount(kind, amount, currency, language)}
        </TandryText>
      </View>
    </ReceiptSheet>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    paper: { gap: 14, padding: 20, paddingBottom: 24 },
    heading: { alignItems: 'center', gap: 4 },
    title: { ...figmaType.display, color: colors.text, textAlign: 'center' },
    meta: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    chip: { alignSelf: 'center', marginTop: 4 },
    row: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
    name: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
    amount: { ...figmaType.bodyStrong, color: colors.text, fontVariant: ['tabular-nums'] },
    totalLabel: { ...figmaType.titleSection, flex: 1, color: colors.text },
    total: { ...figmaType.amountLarge, fontVariant: ['tabular-nums'] },
  });
