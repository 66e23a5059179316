import { useRouter } from 'expo-router';
import { useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { formatMoney, localeFor } from '@/src/i18n/format';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { NoticeCard } from '../flowKit';
import { useFigmaCopy } from '../transactionCopy';
import { amountOf, type EntryKind, recordedThatDay } from './entryRules';

interface RepeatHintProps {
  kind: EntryKind;
  amount: string;
  /** When it was paid. */
  date: Date;
  /** The entry is being saved: from now on it may find itself in the list. */
  frozen: boolean;
}

/** Tells that the same amount was recorded for that day already. */
export function RepeatHint({ kind, amount, date, frozen }: RepeatHintProps) {
  const copy = useFigmaCopy();
  const { language } = useAppTheme();
  const { accounts } = useAccounts();
  const router = useRouter();
  const { transactions } = useTransactions();
  const [known, setKnown] = useState(transactions);
  if (!frozen && known !== transactions) setKnown(transactions);

  const recorded = recordedThatDay(known, kind, amountOf(amount), date);
  if (!recorded) return null;
  const currency = accounts.find(({ id }) => id === recorded.accountId)?.currencyCode ?? 'VND';
  const time = new Date(recorded.occurredAt).toLocaleTimeString(localeFor(language), {
    hour: '2-digit',
    minute: '2-digit',
  });
  return (
    <NoticeCard
      title={copy('dupTitle')}
      body={[recorded.title, formatMoney(recorded.amount, language, currency), time].join(' · ')}
      action={copy('dupView')}
      onAction={() => router.push(routes.transaction(recorded.id))}
    />
  );
}
