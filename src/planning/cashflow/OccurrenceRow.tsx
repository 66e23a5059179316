import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { dayAt } from '@/src/ledger/timeZoneDays';
import { Block, CardLine, SettlementButton } from './components';
import type { LedgerEntry, LedgerSnapshot } from './ledgerSnapshot';
import { paymentsFor } from './resolveSettlements';
import type { ScheduleOccurrence } from './schedules';
import type { SettlementLink } from './settlements';
import { attempt } from './tryOrNull';

interface OccurrenceRowProps {
  occurrence: ScheduleOccurrence;
  evidence: {
    snapshot: LedgerSnapshot;
    /** The selected wallets. */
    accounts: string[];
    links: SettlementLink[];
  };
  /** Its link holds. */
  settled: boolean;
  /** Shows what may have paid it. */
  open: boolean;
  onOpen: (open: boolean) => void;
  onSave: (links: SettlementLink[]) => void;
  busy: boolean;
}

/** One planned payment, and the transaction that paid it. */
export function OccurrenceRow({
  occurrence,
  evidence,
  settled,
  open,
  onOpen,
  onSave,
  busy,
}: OccurrenceRowProps) {
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const router = useRouter();
  const { id, day, amount, currency } = occurrence;
  const { links } = evidence;
  const link = links.find(({ occurrenceId }) => occurrenceId === id);
  const look = (transactionId: string) => router.push(routes.transaction(transactionId));

  return (
    <Block framed>
      <CardLine>{`${formatCalendarDate(day, language)} · ${amount} ${currency}`}</CardLine>
      {link ? (
        <>
          <CardLine kind="note">{t(settled ? 'settlementVerified' : 'settlementChanged')}</CardLine>
          <SettlementButton
            label={t('settlementOpen')}
            onPress={() => look(link.transactionId)}
            disabled={busy}
          />
          <SettlementButton
            label={t('settlementUnlink')}
            onPress={() => onSave(links.filter((other) => other !== link))}
            disabled={busy}
          />
        </>
      ) : (
        <SettlementButton label={t('settlementChoose')} onPress={() => onOpen(!open)} disabled={busy} />
      )}
      {open && !link ? (
        <Payments
          occurrence={occurrence}
          evidence={evidence}
          onLook={look}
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
    </Block>
  );
}

interface PaymentsProps extends Pick<OccurrenceRowProps, 'occurrence' | 'evidence' | 'busy'> {
  onLook: (transactionId: string) => void;
  onChoose: (entry: LedgerEntry) => void;
}

const mostPayments = 20;

function Payments({ occurrence, evidence, onLook, onChoose, busy }: PaymentsProps) {
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const { snapshot, accounts, links } = evidence;
  const entries = useMemo(
    () => attempt(() => paymentsFor(occurrence, snapshot, accounts, links).slice(0, mostPayments)) ?? [],
    [occurrence, snapshot, accounts, links],
  );
  return (
    <>
      <CardLine kind="note">{t('settlementCandidates')}</CardLine>
      {entries.length === 0 ? <CardLine>{t('settlementEmpty')}</CardLine> : null}
      {entries.map((entry, index) => {
        const count = index + 1;
        const day = formatCalendarDate(dayAt(entry.occurredAt, 'UTC'), language);
        return (
          <Block key={entry.id} framed>
            <SettlementButton
              label={t('settlementInspect', { count, day })}
              onPress={() => onLook(entry.id)}
              disabled={busy}
            />
            <SettlementButton
              label={t('settlementLink', { count })}
              onPress={() => onChoose(entry)}
              disabled={busy}
            />
          </Block>
        );
      })}
    </>
  );
}
