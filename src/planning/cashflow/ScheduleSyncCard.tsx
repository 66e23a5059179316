import { Surface } from '@/src/design/Surface';
import { useTranslation } from '@/src/i18n/translator';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { scheduleStatus, syncCashflowSchedules } from './cashflowSchedules';
import { Block, CardLine, SettlementButton } from './components';
import { ScheduleConflictCard } from './ScheduleConflictCard';
import { useCardStep } from './useCardAction';
import { useSessionOf } from './useOwnerSession';
import { useStay } from './useTaskGuard';

/** Brings the schedules in step with the person's other devices. */
export function ScheduleSyncCard({ owner }: { owner: string }) {
  const { t } = useTranslation('cashflow');
  const session = useSessionOf(owner);
  const { document: status } = useOwnerDocument(scheduleStatus, owner);
  const steps = useCardStep();
  const stay = useStay();
  if (!session) return null;

  const sync = async () => {
    await syncCashflowSchedules(session, stay().signal);
    return null;
  };
  return (
    <Surface>
      <Block>
        {status?.linked ? (
          <CardLine kind="news">
            {status.pending > 0 ? t('syncPending', { count: status.pending }) : t('syncReady')}
          </CardLine>
        ) : null}
        <SettlementButton
          label={t('sync')}
          onPress={() => steps.take(sync, 'syncError')}
          disabled={steps.busy}
        />
        <ScheduleConflictCard owner={owner} steps={steps} />
      </Block>
    </Surface>
  );
}
