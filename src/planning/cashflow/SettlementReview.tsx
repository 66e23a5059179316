/*
 * Finds the planned payments due in the coming 7 or 30 days and matches them with the owner's
 * saved links to transactions, which shows the ones already paid. The due payments are worked out
 * first, and the paid ids are derived from them and the links. Either result becomes null when its
 * input is invalid, and then the buttons that need it are disabled. Rows and the clear button hand
 * a complete new list of links to one save function, while the parent gets the paid ids only when
 * the user asks to calculate with them.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import { addDays, getDayAt } from '@/src/ledger/timeZoneDays';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { cashflowSettlements } from './cashflowSettlements';
import {
  ActionMessageLine,
  CardLine,
  Pager,
  SettlementButton,
  usePagination,
  VerticalGroup,
} from './components';
import { ForecastCaptureCard } from './ForecastCaptureCard';
import type { LedgerSnapshot } from './ledgerSnapshot';
import { OccurrenceRow } from './OccurrenceRow';
import { resolveSettlements } from './resolveSettlements';
import { SettlementCloudCard } from './SettlementCloudCard';
import { type CashflowSchedule, expandSchedules, scopeSchedules } from './schedules';
import type { SettlementLink } from './settlements';
import { tryOrNull } from './tryOrNull';
import { useCardAction } from './useCardAction';

interface SettlementReviewProps {
  owner: string;
  /**
   * Its asOf time decides the first day of the period.
   */
  snapshot: LedgerSnapshot;
  /** The ids of the selected wallets. */
  accounts: string[];
  currency: string;
  /**
   * May cover other wallets and currencies. The due payments are narrowed to the selected ones
   * before they are expanded.
   */
  schedules: readonly CashflowSchedule[];
  days: 7 | 30;
  /** Called when the user links a payment to a transaction, or removes the link. */
  onChange: () => void;
  /** Called when the user wants to calculate with the verified balance. */
  onUse: (settledOccurrenceIds: string[]) => void;
}

/** Lets the user mark planned payments as paid, so that they are not counted twice. */
export const SettlementReview = (props: SettlementReviewProps) => (
  <SettlementReviewContent key={props.owner} {...props} />
);

/**
 * Holds the state for one owner. The wrapper uses the owner as key, so a different owner mounts a
 * new instance and no open row or busy flag carries over.
 */
function SettlementReviewContent(props: SettlementReviewProps) {
  const { owner, snapshot, accounts: walletIds, currency, schedules, days, onChange, onUse } = props;
  const { t } = useTranslation('cashflow');
  const { document: settlements, failed } = useOwnerDocument(cashflowSettlements, owner);
  const { busy: isSaving, message, run } = useCardAction();
  // Set by the cloud card. Combined with isSaving so that the card's work and a save here block
  // the same buttons.
  const [cloudBusy, setCloudBusy] = useState(false);
  // A single id is kept, so at most one row is open. Turning the page or saving closes it.
  const [openId, setOpenId] = useState<string | null>(null);
  const busy = isSaving || cloudBusy;
  const links = settlements?.links;

  /** The planned payments of the period. Null if a schedule is invalid. */
  const dueOccurrences = useMemo(
    () =>
      tryOrNull(() => {
        // The period includes both its first and last day, hence days - 1 below: 7 days from
        // 2025-01-30 end on 2025-02-05.
        const startDay = getDayAt(snapshot.asOf, 'UTC');
        const includedSchedules = scopeSchedules(schedules, walletIds, currency);
        return expandSchedules(includedSchedules, startDay, addDays(startDay, days - 1));
      }),
    [snapshot, schedules, walletIds, currency, days],
  );
  /** The ids of the planned payments that are already paid. Null if a link is invalid. */
  const settledOccurrenceIds = useMemo(() => {
    // Null also covers links that are not loaded yet, not only an invalid schedule.
    if (!dueOccurrences || !links) return null;
    const dueOccurrenceIds = new Set(dueOccurrences.map(({ id }) => id));
    // The saved list can hold links to payments outside this period. They are left out here but
    // stay in the document.
    const dueLinks = links.filter(({ occurrenceId }) => dueOccurrenceIds.has(occurrenceId));
    return tryOrNull(() => resolveSettlements(snapshot, walletIds, currency, dueOccurrences, dueLinks));
  }, [dueOccurrences, links, snapshot, walletIds, currency]);
  // The fallback to an empty list lets the hook run on every render, even when a schedule is
  // invalid.
  const { visibleItems, ...pages } = usePagination(dueOccurrences ?? []);

  const saveLinks = (newLinks: SettlementLink[]) => {
    // Saving needs the revision of the loaded document, so nothing can be saved before it has
    // arrived.
    if (!settlements || cloudBusy) return;
    void run(async () => {
      // Runs before the save, so the parent is told even if the save then fails.
      onChange();
      await cashflowSettlements.save(owner, settlements.revision, newLinks);
      // Reached only after a successful save. If it fails, the row stays open.
      setOpenId(null);
      return null;
    }, 'settlementSaveError');
  };

  // When links are loaded but cannot be resolved, the rows still appear, all as not settled, along
  // with an error. The clear button depends only on busy, so the user can still remove the links
  // in that state.
  return (
    <VerticalGroup>
      <SettlementCloudCard owner={owner} onChange={onChange} onBusyChange={setCloudBusy} />
      {links ? (
        <ForecastCaptureCard
          owner={owner}
          input={{ snapshot, accounts: walletIds, currency, schedules, days, links, pendingCount: 0 }}
          disabled={busy || !settledOccurrenceIds}
        />
      ) : null}
      <CardLine kind="title">{t('settlementTitle')}</CardLine>
      <CardLine kind="note">{t('settlementNotice')}</CardLine>
      {links && links.length > 0 ? (
        <SettlementButton
          label={t('settlementClear', { count: links.length })}
          onPress={() => saveLinks([])}
          disabled={busy}
        />
      ) : null}
      {failed && !message ? <CardLine kind="error">{t('settlementSaveError')}</CardLine> : null}
      <ActionMessageLine message={message} t={t} />
      {links
        ? visibleItems.map((occurrence) => (
            <OccurrenceRow
              key={occurrence.id}
              occurrence={occurrence}
              ledgerData={{ snapshot, walletIds, links }}
              isSettled={settledOccurrenceIds?.includes(occurrence.id) ?? false}
              isExpanded={openId === occurrence.id}
              onOpen={(isOpen) => setOpenId(isOpen ? occurrence.id : null)}
              onSave={saveLinks}
              busy={busy}
            />
          ))
        : null}
      {pages.count > 1 ? (
        <CardLine kind="note">{t('settlementPage', { page: pages.page + 1, count: pages.count })}</CardLine>
      ) : null}
      <Pager
        pages={pages}
        onPageChange={() => setOpenId(null)}
        previousPageLabel={t('settlementPrevious')}
        nextPageLabel={t('settlementNext')}
        disabled={cloudBusy}
      />
      {links && !settledOccurrenceIds ? <CardLine kind="error">{t('settlementScopeError')}</CardLine> : null}
      <SettlementButton
        label={t('ledgerUse')}
        onPress={() => settledOccurrenceIds && onUse(settledOccurrenceIds)}
        disabled={busy || !settledOccurrenceIds}
      />
    </VerticalGroup>
  );
}
