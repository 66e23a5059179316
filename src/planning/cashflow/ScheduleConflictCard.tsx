import { useState } from 'react';
import { View } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { ChoiceField } from '@/src/management/ChoiceField';
import { tandryApi } from '@/src/session/tandryApi';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { cashflowSchedules, scheduleCloud, scheduleRecovery } from './cashflowSchedules';
import { Block, CardLine, ConflictButton, EndingLine } from './components';
import type { ScheduleChoices, ScheduleReview } from './scheduleSync';
import type { CardStep } from './useCardAction';
import { useScheduleWords } from './useDescribeSchedule';
import { useSessionOf } from './useOwnerSession';
import { useStay } from './useTaskGuard';

interface ScheduleConflictCardProps {
  owner: string;
  /** Shared with the sync: once the copies are merged, nobody is told any longer that they differ. */
  steps: CardStep;
}

/** Where device and cloud hold different schedules, the person says for each which copy to keep. */
export function ScheduleConflictCard({ owner, steps }: ScheduleConflictCardProps) {
  const { t } = useTranslation('cashflow');
  const describe = useScheduleWords();
  const session = useSessionOf(owner);
  const { document: recovery } = useOwnerDocument(scheduleRecovery, owner);
  const { busy, ending, take } = steps;
  const stay = useStay();
  const [review, setReview] = useState<ScheduleReview | null>(null);
  const [choices, setChoices] = useState<ScheduleChoices>({});
  const [recoveryOpen, setRecoveryOpen] = useState(false);

  if (!session || !tandryApi) return null;
  const api = tandryApi;
  const cloud = () => scheduleCloud(api, session, stay().signal);
  const show = (next: ScheduleReview | null) => {
    setReview(next);
    setChoices({});
  };

  const compare = async () => {
    const { fetchCloud, isCurrent } = cloud();
    show(await cashflowSchedules.reviewConflict(owner, fetchCloud, isCurrent));
    return null;
  };
  const apply = async (seen: ScheduleReview) => {
    const { fetchCloud, isCurrent } = cloud();
    await cashflowSchedules.resolveConflict(owner, seen, choices, fetchCloud, isCurrent);
    show(null);
    return 'conflictSaved';
  };

  const { local, remote } = review ?? {};
  const ids = [...new Set([local, remote].flatMap((copy) => copy?.schedules.map(({ id }) => id) ?? []))];
  return (
    <Block>
      <ConflictButton
        label={t('reviewCopies')}
        onPress={() => take(compare, 'conflictChanged')}
        disabled={busy}
      />
      {review ? (
        <Block framed>
          <CardLine kind="title">{t('conflictTitle')}</CardLine>
          <CardLine kind="note">{t('conflictHint')}</CardLine>
          {ids.map((id, index) => {
            const onDevice = review.local.schedules.find((schedule) => schedule.id === id);
            const inCloud = review.remote.schedules.find((schedule) => schedule.id === id);
            return (
              <Block key={id} framed>
                <View>
                  <ChoiceField
                    label={t('scheduleNumber', { count: index + 1 })}
                    options={[
                      ...(onDevice ? [{ id: 'local', name: t('keepDevice') } as const] : []),
                      ...(inCloud ? [{ id: 'cloud', name: t('keepCloud') } as const] : []),
                      { id: 'omit', name: t('omitSchedule') } as const,
                    ]}
                    chosen={choices[id] ?? null}
                    onChoose={(choice) => setChoices({ ...choices, [id]: choice })}
                    disabled={busy}
                  >
                    <Block>
                      <CardLine kind="note">{`${t('deviceCopy')}: ${describe(onDevice)}`}</CardLine>
                      <CardLine kind="note">{`${t('cloudCopy')}: ${describe(inCloud)}`}</CardLine>
                    </Block>
                  </ChoiceField>
                </View>
              </Block>
            );
          })}
          <ConflictButton
            label={t('applyChoices')}
            onPress={() => take(() => apply(review), 'conflictChanged')}
            disabled={busy || ids.some((id) => !choices[id])}
          />
          <ConflictButton label={t('cancelReview')} onPress={() => show(null)} disabled={busy} />
        </Block>
      ) : null}
      <EndingLine ending={ending} t={t} />
      {recovery ? (
        <>
          <ConflictButton label={t('showRecovery')} onPress={() => setRecoveryOpen(!recoveryOpen)} />
          {recoveryOpen
            ? recovery.schedules.map((schedule) => (
                <CardLine key={schedule.id} kind="note">
                  {describe(schedule)}
                </CardLine>
              ))
            : null}
        </>
      ) : null}
    </Block>
  );
}
