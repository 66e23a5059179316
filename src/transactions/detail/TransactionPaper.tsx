import { StyleSheet } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { dateText } from '@/src/i18n/dateText';
import type { Transaction } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';
import { PaperHeading, PaperLine, PaperNote } from '@/src/receipts/detail/paperLines';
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
  const { colors, language } = useAppTheme();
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
      <PaperHeading title={title} meta={[day, time, shop].filter(Boolean).join(' · ')}>
        {exists ? <Chip tone="success" size="small" label={copy('matchedReceipt')} /> : null}
      </PaperHeading>
      {items.length > 0 ? (
        <>
          <ReceiptDivider />
          {items.map(({ id, name, quantity, total }) => (
            <PaperLine
              key={id}
              label={quantity === 1 ? name : `${name} × ${String(quantity).replace('.', ',')}`}
              amount={money(total, currency)}
            />
          ))}
        </>
      ) : null}
      {asking && stored && !stored.lineItems ? (
        <PaperNote>{tx('Đang tải chi tiết hoá đơn…')}</PaperNote>
      ) : null}
      <ReceiptDivider />
      <PaperLine
        total
        label={tx('Tổng cộng')}
        amount={signedAmount(kind, amount, currency, language)}
        ink={ink}
      />
    </ReceiptSheet>
  );
}

const styles = StyleSheet.create({
  paper: { gap: 14, padding: 20, paddingBottom: 24 },
});
