import { useMemo, useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import { addDays, dayAt } from '@/src/ledger/timeZoneDays';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { cashflowSettlements } from './cashflowSettlements';
import { Block, CardLine, EndingLine, Pager, SettlementButton, usePages } from './components';
import { ForecastCaptureCard } from './ForecastCaptureCard';
import type { LedgerSnapshot } from './ledgerSnapshot';
import { OccurrenceRow } from './OccurrenceRow';
import { resolveSettlements } from './resolveSettlements';
import { SettlementCloudCard } from './SettlementCloudCard';
import { type CashflowSchedule, expandSchedules, scopeSchedules } from './schedules';
import type { SettlementLink } from './settlements';
import { attempt } from './tryOrNull';
import { useCardStep } from './useCardAction';

interface SettlementReviewProps {
  owner: string;
  snapshot: LedgerSnapshot;
  /** The selected wallets. */
  accounts: string[];
  currency: string;
  schedules: readonly CashflowSchedule[];
  days: 7 | 30;
  /** Called before the links change: what was reckoned with them holds no longer. */
  onChange: () => void;
  /** Takes the balance into use, with the occurrences that it has paid already. */
  onUse: (settledIds: string[]) => void;
}

/** Says which planned payments the balance contains already, so that nothing is counted twice. */
export const SettlementReview = (props: SettlementReviewProps) => (
  <SettlementReviewSession key={props.owner} {...props} />
);

function SettlementReviewSession(props: SettlementReviewProps) {
  const { owner, snapshot, accounts, currency, schedules, days, onChange, onUse } = props;
  const { t } = useTranslation('cashflow');
  const { document: settlements, failed } = useOwnerDocument(cashflowSettlements, owner);
  const { busy: saving, ending, take } = useCardStep();
  const [cloudBusy, setCloudBusy] = useState(false);
  const [openId, setOpenId] = useState<string | null>(null);
  const busy = saving || cloudBusy;
  const links = settlements?.links;

  /** Null as long as an active schedule has no wallet. */
  const due = useMemo(
    () =>
      attempt(() => {
        const startDay = dayAt(snapshot.asOf, 'UTC');
        const scoped = scopeSchedules(schedules, accounts, currency);
        return expandSchedules(scoped, startDay, addDays(startDay, days - 1));
      }),
    [snapshot, schedules, accounts, currency, days],
  );
  /** Null as soon as one link holds no longer. */
  const settledIds = useMemo(() => {
    if (!due || !links) return null;
    const dueIds = new Set(due.map(({ id }) => id));
    const concerned = links.filter(({ occurrenceId }) => dueIds.has(occurrenceId));
    return attempt(() => resolveSettlements(snapshot, accounts, currency, due, concerned));
  }, [due, links, snapshot, accounts, currency]);
  const { shown, ...pages } = usePages(due ?? []);

  const save = (next: SettlementLink[]) => {
    if (!settlements || cloudBusy) return;
    void take(async () => {
      onChange();
      await cashflowSettlements.save(owner, settlements.revision, next);
      setOpenId(null);
      return null;
    }, 'settlementSaveError');
  };

  return (
    <Block>
      <SettlementCloudCard owner={owner} onChange={onChange} onBusyChange={setCloudBusy} />
      {links ? (
        <ForecastCaptureCard
          owner={owner}
          input={{ snapshot, accounts, currency, schedules, days, links, pendingCount: 0 }}
          disabled={busy || !settledIds}
        />
      ) : null}
      <CardLine kind="title">{t('settlementTitle')}</CardLine>
      <CardLine kind="note">{t('settlementNotice')}</CardLine>
      {links && links.length > 0 ? (
        <SettlementButton
          label={t('settlementClear', { count: links.length })}
          onPress={() => save([])}
          disabled={busy}
        />
      ) : null}
      {failed && !ending ? <CardLine kind="error">{t('settlementSaveError')}</CardLine> : null}
      <EndingLine ending={ending} t={t} />
      {links
        ? shown.map((occurrence) => (
            <OccurrenceRow
              key={occurrence.id}
              occurrence={occurrence}
              evidence={{ snapshot, accounts, links }}
              settled={settledIds?.includes(occurrence.id) ?? false}
              open={openId === occurrence.id}
              onOpen={(open) => setOpenId(open ? occurrence.id : null)}
              onSave={save}
              busy={busy}
            />
          ))
        : null}
      {pages.count > 1 ? (
        <CardLine kind="note">{t('settlementPage', { page: pages.page + 1, count: pages.count })}</CardLine>
      ) : null}
      <Pager
        pages={pages}
        onTurn={() => setOpenId(null)}
        previous={t('settlementPrevious')}
        next={t('settlementNext')}
        disabled={cloudBusy}
      />
      {links && !settledIds ? <CardLine kind="error">{t('settlementScopeError')}</CardLine> : null}
      <SettlementButton
        label={t('ledgerUse')}
        onPress={() => settledIds && onUse(settledIds)}
        disabled={busy || !settledIds}
      />
    </Block>
  );
}
