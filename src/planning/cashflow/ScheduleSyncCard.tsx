import { Surface } from '@/src/design/Surface';
import { useTranslation } from '@/src/i18n/translator';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { scheduleStatusSource, syncCashflowSchedules } from './cashflowSchedules';
import { CardLine, SettlementButton, VerticalGroup } from './components';
import { ScheduleConflictCard } from './ScheduleConflictCard';
import { useCardAction } from './useCardAction';
import { useOwnerSession } from './useOwnerSession';
import { useTaskGuard } from './useTaskGuard';

/** Lets the user sync the schedules of planned payments with the cloud. */
export function ScheduleSyncCard({ owner }: { owner: string }) {
  const { t } = useTranslation('cashflow');
  const session = useOwnerSession(owner);
  const { document: status } = useOwnerDocument(scheduleStatusSource, owner);
  const action = useCardAction();
  const createTaskGuard = useTaskGuard();
  if (!session) return null;

  const syncSchedules = async () => {
    await syncCashflowSchedules(session, createTaskGuard().unmountSignal);
    return null;
  };
  return (
    <Surface>
      <VerticalGroup>
        {status?.linked ? (
          <CardLine kind="status">
            {status.pending > 0 ? t('syncPending', { count: status.pending }) : t('syncReady')}
          </CardLine>
        ) : null}
        <SettlementButton
          label={t('sync')}
          onPress={() => action.run(syncSchedules, 'syncError')}
          disabled={action.busy}
        />
        <ScheduleConflictCard owner={owner} action={action} />
      </VerticalGroup>
    </Surface>
  );
}
