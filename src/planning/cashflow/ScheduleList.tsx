import { useState } from 'react';
import { SectionTitle, Surface } from '@/src/design/Surface';
import { useTranslation } from '@/src/i18n/translator';
import { randomUuid } from '@/src/platform/encryption';
import { ask } from '@/src/platform/questions';
import { cashflowSchedules } from './cashflowSchedules';
import { Block, Buttons, CardLine, SettlementButton } from './components';
import { ScheduleEditor } from './ScheduleEditor';
import { emptyScheduleForm, readScheduleForm, type ScheduleForm, scheduleFormOf } from './scheduleForm';
import type { CashflowSchedule, ScheduleDocument } from './schedules';
import { useCardStep } from './useCardAction';
import { useScheduleWords } from './useDescribeSchedule';

interface ScheduleListProps {
  owner: string;
  document: ScheduleDocument;
  /** For a new schedule. */
  today: string;
  currency: string;
  onReload: () => void;
}

/** The money that a person expects, with one form for what is new and for what changes. */
export function ScheduleList({ owner, document, today, currency, onReload }: ScheduleListProps) {
  const { t } = useTranslation('cashflow');
  const describe = useScheduleWords();
  const { take, forget, ...steps } = useCardStep();
  /** With the revision that the person saw when they began: another device may change it meanwhile. */
  const [begun, setBegun] = useState<{ id: string; revision: number; form: ScheduleForm } | null>(null);
  /** What they have typed of a new one. */
  const [draft, setDraft] = useState<Partial<ScheduleForm>>({});
  const { revision, schedules } = document;
  const edited = schedules.some(({ id }) => id === begun?.id) ? begun : null;

  const save = (seen: number, id: string, form: ScheduleForm, close: () => void) =>
    take(async () => {
      await cashflowSchedules.save(owner, seen, readScheduleForm(id, form));
      close();
      return 'saved';
    }, 'error');

  const remove = async ({ id }: CashflowSchedule, sentence: string) => {
    const answer = await ask({
      title: t('remove'),
      message: sentence,
      answers: [
        { id: 'keep', label: t('Hủy', { ns: 'common' }), role: 'cancel' },
        { id: 'remove', label: t('remove'), role: 'destructive' },
      ],
    });
    if (answer === 'remove') await cashflowSchedules.remove(owner, revision, id);
    return null;
  };

  return (
    <>
      <SectionTitle
        title={t('schedules')}
        action={t('reload')}
        onAction={() => {
          setBegun(null);
          forget();
          onReload();
        }}
      />
      <Surface>
        <Block>
          {schedules.length === 0 ? <CardLine kind="note">{t('empty')}</CardLine> : null}
          {schedules.map((schedule) => {
            const { id } = schedule;
            const sentence = describe(schedule);
            return (
              <Block key={id} framed>
                <CardLine>{sentence}</CardLine>
                {edited?.id === id ? (
                  <ScheduleEditor
                    form={edited.form}
                    onChange={(fields) =>
                      setBegun((now) => now && { ...now, form: { ...now.form, ...fields } })
                    }
                    steps={steps}
                    onSave={(form) => save(edited.revision, id, form, () => setBegun(null))}
                    onCancel={() => setBegun(null)}
                  />
                ) : (
                  <Buttons>
                    <SettlementButton
                      label={t('edit')}
                      onPress={() => {
                        forget();
                        setBegun({ id, revision, form: scheduleFormOf(schedule) });
                      }}
                      disabled={steps.busy}
                    />
                    <SettlementButton
                      label={t('remove')}
                      onPress={() => take(() => remove(schedule, sentence), 'error')}
                      disabled={steps.busy}
                    />
                  </Buttons>
                )}
              </Block>
            );
          })}
          {edited ? null : (
            <ScheduleEditor
              form={{ ...emptyScheduleForm(today, currency), ...draft }}
              // An amount keeps the currency in which it was typed.
              onChange={(fields) => setDraft((typed) => ({ currency, ...typed, ...fields }))}
              steps={steps}
              onSave={(form) => save(revision, randomUuid(), form, () => setDraft({}))}
            />
          )}
        </Block>
      </Surface>
    </>
  );
}
