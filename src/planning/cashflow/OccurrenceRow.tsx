import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { CardLine, SettlementButton, VerticalGroup } from './components';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';
import { findPaymentCandidates } from './resolveSettlements';
import type { ScheduleOccurrence } from './schedules';
import type { SettlementLink } from './settlements';
import { tryOrNull } from './tryOrNull';

interface OccurrenceRowProps {
  occurrence: ScheduleOccurrence;
  ledgerData: {
    snapshot: LedgerSnapshot;
    /** The ids of the selected wallets. */
    walletIds: string[];
    links: SettlementLink[];
  };
  /** True if the planned payment has a matching transaction. */
  isSettled: boolean;
  /** True while the user is choosing a transaction. */
  isExpanded: boolean;
  onOpen: (open: boolean) => void;
  onSave: (links: SettlementLink[]) => void;
  busy: boolean;
}

/** Shows a planned payment, and lets the user select the transaction that paid it. */
export function OccurrenceRow({
  occurrence,
  ledgerData,
  isSettled,
  isExpanded,
  onOpen,
  onSave,
  busy,
}: OccurrenceRowProps) {
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const router = useRouter();
  const { id, day, amount, currency } = occurrence;
  const { links } = ledgerData;
  const link = links.find(({ occurrenceId }) => occurrenceId === id);
  const openTransaction = (transactionId: string) => router.push(routes.transaction(transactionId));

  return (
    <VerticalGroup framed>
      <CardLine>{`${formatCalendarDate(day, language)} · ${amount} ${currency}`}</CardLine>
      {link ? (
        <>
          <CardLine kind="note">{t(isSettled ? 'settlementVerified' : 'settlementChanged')}</CardLine>
          <SettlementButton
            label={t('settlementOpen')}
            onPress={() => openTransaction(link.transactionId)}
            disabled={busy}
          />
          <SettlementButton
            label={t('settlementUnlink')}
            onPress={() => onSave(links.filter((other) => other !== link))}
            disabled={busy}
          />
        </>
      ) : (
        <SettlementButton label={t('settlementChoose')} onPress={() => onOpen(!isExpanded)} disabled={busy} />
      )}
      {isExpanded && !link ? (
        <PaymentCandidates
          occurrence={occurrence}
          ledgerData={ledgerData}
          onOpenTransaction={openTransaction}
          onChoose={(entry) =>
            onSave([
              ...links,
              {
                occurrenceId: id,
                day,
                amount,
                currency,
                transactionId: entry.id,
                transactionUpdatedAt: entry.updatedAt,
              },
            ])
          }
          busy={busy}
        />
      ) : null}
    </VerticalGroup>
  );
}

interface PaymentCandidatesProps extends Pick<OccurrenceRowProps, 'occurrence' | 'ledgerData' | 'busy'> {
  onOpenTransaction: (transactionId: string) => void;
  onChoose: (entry: LedgerEntry) => void;
}

const maxShownTransactions = 20;

function PaymentCandidates({
  occurrence,
  ledgerData,
  onOpenTransaction,
  onChoose,
  busy,
}: PaymentCandidatesProps) {
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const { snapshot, walletIds, links } = ledgerData;
  const matchingTransactions = useMemo(
    () =>
      tryOrNull(() =>
        findPaymentCandidates(occurrence, snapshot, walletIds, links).slice(0, maxShownTransactions),
      ) ?? [],
    [occurrence, snapshot, walletIds, links],
  );
  return (
    <>
      <CardLine kind="note">{t('settlementCandidates')}</CardLine>
      {matchingTransactions.length === 0 ? <CardLine>{t('settlementEmpty')}</CardLine> : null}
      {matchingTransactions.map((entry, index) => {
        const count = index + 1;
        const day = formatCalendarDate(getDayAt(entry.occurredAt, 'UTC'), language);
        return (
          <VerticalGroup key={entry.id} framed>
            <SettlementButton
              label={t('settlementInspect', { count, day })}
              onPress={() => onOpenTransaction(entry.id)}
              disabled={busy}
            />
            <SettlementButton
              label={t('settlementLink', { count })}
              onPress={() => onChoose(entry)}
              disabled={busy}
            />
          </VerticalGroup>
        );
      })}
    </>
  );
}
