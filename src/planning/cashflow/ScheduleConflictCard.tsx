import { useState } from 'react';
import { View } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { ChoiceField } from '@/src/management/ChoiceField';
import { tandryApi } from '@/src/session/tandryApi';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { cashflowSchedules, createScheduleCloudAccess, scheduleRecoverySource } from './cashflowSchedules';
import { ActionMessageLine, CardLine, ConflictButton, VerticalGroup } from './components';
import type { ScheduleChoices, ScheduleReview } from './scheduleSync';
import type { CardAction } from './useCardAction';
import { useDescribeSchedule } from './useDescribeSchedule';
import { useOwnerSession } from './useOwnerSession';
import { useTaskGuard } from './useTaskGuard';

interface ScheduleConflictCardProps {
  owner: string;
  /** Runs only one action at a time. */
  action: CardAction;
}

/** Lets the user choose between the schedules on the device and those in the cloud. */
export function ScheduleConflictCard({ owner, action }: ScheduleConflictCardProps) {
  const { t } = useTranslation('cashflow');
  const describeSchedule = useDescribeSchedule();
  const session = useOwnerSession(owner);
  const { document: recovery } = useOwnerDocument(scheduleRecoverySource, owner);
  const { busy, message, run } = action;
  const createTaskGuard = useTaskGuard();
  const [review, setReview] = useState<ScheduleReview | null>(null);
  const [choices, setChoices] = useState<ScheduleChoices>({});
  const [recoveryOpen, setRecoveryOpen] = useState(false);

  if (!session || !tandryApi) return null;
  const api = tandryApi;
  const createCloudAccess = () => createScheduleCloudAccess(api, session, createTaskGuard().unmountSignal);
  const showReview = (newReview: ScheduleReview | null) => {
    setReview(newReview);
    setChoices({});
  };

  const compareSchedules = async () => {
    const { fetchCloud, isCurrent } = createCloudAccess();
    showReview(await cashflowSchedules.reviewConflict(owner, fetchCloud, isCurrent));
    return null;
  };
  const applyChoices = async (shownReview: ScheduleReview) => {
    const { fetchCloud, isCurrent } = createCloudAccess();
    await cashflowSchedules.resolveConflict(owner, shownReview, choices, fetchCloud, isCurrent);
    showReview(null);
    return 'conflictSaved';
  };

  const { local, remote } = review ?? {};
  const scheduleIds = [
    ...new Set([local, remote].flatMap((copy) => copy?.schedules.map(({ id }) => id) ?? [])),
  ];
  return (
    <VerticalGroup>
      <ConflictButton
        label={t('reviewCopies')}
        onPress={() => run(compareSchedules, 'conflictChanged')}
        disabled={busy}
      />
      {review ? (
        <VerticalGroup framed>
          <CardLine kind="title">{t('conflictTitle')}</CardLine>
          <CardLine kind="note">{t('conflictHint')}</CardLine>
          {scheduleIds.map((id, index) => {
            const deviceSchedule = review.local.schedules.find((schedule) => schedule.id === id);
            const cloudSchedule = review.remote.schedules.find((schedule) => schedule.id === id);
            return (
              <VerticalGroup key={id} framed>
                <View>
                  <ChoiceField
                    label={t('scheduleNumber', { count: index + 1 })}
                    options={[
                      ...(deviceSchedule ? [{ id: 'local', name: t('keepDevice') } as const] : []),
                      ...(cloudSchedule ? [{ id: 'cloud', name: t('keepCloud') } as const] : []),
                      { id: 'omit', name: t('omitSchedule') } as const,
                    ]}
                    selectedId={choices[id] ?? null}
                    onChoose={(choice) => setChoices({ ...choices, [id]: choice })}
                    disabled={busy}
                  >
                    <VerticalGroup>
                      <CardLine kind="note">{`${t('deviceCopy')}: ${describeSchedule(deviceSchedule)}`}</CardLine>
                      <CardLine kind="note">{`${t('cloudCopy')}: ${describeSchedule(cloudSchedule)}`}</CardLine>
                    </VerticalGroup>
                  </ChoiceField>
                </View>
              </VerticalGroup>
            );
          })}
          <ConflictButton
            label={t('applyChoices')}
            onPress={() => run(() => applyChoices(review), 'conflictChanged')}
            disabled={busy || scheduleIds.some((id) => !choices[id])}
          />
          <ConflictButton label={t('cancelReview')} onPress={() => showReview(null)} disabled={busy} />
        </VerticalGroup>
      ) : null}
      <ActionMessageLine message={message} t={t} />
      {recovery ? (
        <>
          <ConflictButton label={t('showRecovery')} onPress={() => setRecoveryOpen(!recoveryOpen)} />
          {recoveryOpen
            ? recovery.schedules.map((schedule) => (
                <CardLine key={schedule.id} kind="note">
                  {describeSchedule(schedule)}
                </CardLine>
              ))
            : null}
        </>
      ) : null}
    </VerticalGroup>
  );
}
