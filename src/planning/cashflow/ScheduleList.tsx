import { useState } from 'react';
import { SectionTitle, Surface } from '@/src/design/Surface';
import { useTranslation } from '@/src/i18n/translator';
import { randomUuid } from '@/src/platform/encryption';
import { askUser } from '@/src/platform/questions';
import { cashflowSchedules } from './cashflowSchedules';
import { ButtonRow, CardLine, SettlementButton, VerticalGroup } from './components';
import { ScheduleEditor } from './ScheduleEditor';
import {
  createEmptyScheduleForm,
  parseScheduleForm,
  type ScheduleForm,
  toScheduleForm,
} from './scheduleForm';
import type { CashflowSchedule, ScheduleDocument } from './schedules';
import { useCardAction } from './useCardAction';
import { useDescribeSchedule } from './useDescribeSchedule';

interface ScheduleListProps {
  owner: string;
  document: ScheduleDocument;
  /** The default start day of a new schedule. */
  today: string;
  currency: string;
  onReload: () => void;
}

/** Lists the schedules of planned income and expenses, with a form to add or edit them. */
export function ScheduleList({ owner, document, today, currency, onReload }: ScheduleListProps) {
  const { t } = useTranslation('cashflow');
  const describeSchedule = useDescribeSchedule();
  const { run, clearMessage, ...action } = useCardAction();
  /** The schedule that the user is editing. */
  const [startedEdit, setStartedEdit] = useState<{ id: string; revision: number; form: ScheduleForm } | null>(
    null,
  );
  /** The values that the user has entered for a new schedule. */
  const [draft, setDraft] = useState<Partial<ScheduleForm>>({});
  const { revision, schedules } = document;
  const currentEdit = schedules.some(({ id }) => id === startedEdit?.id) ? startedEdit : null;

  const saveSchedule = (expectedRevision: number, id: string, form: ScheduleForm, closeEditor: () => void) =>
    run(async () => {
      await cashflowSchedules.save(owner, expectedRevision, parseScheduleForm(id, form));
      closeEditor();
      return 'saved';
    }, 'error');

  const removeSchedule = async ({ id }: CashflowSchedule, description: string) => {
    const answer = await askUser({
      title: t('remove'),
      message: description,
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
          setStartedEdit(null);
          clearMessage();
          onReload();
        }}
      />
      <Surface>
        <VerticalGroup>
          {schedules.length === 0 ? <CardLine kind="note">{t('empty')}</CardLine> : null}
          {schedules.map((schedule) => {
            const { id } = schedule;
            const description = describeSchedule(schedule);
            return (
              <VerticalGroup key={id} framed>
                <CardLine>{description}</CardLine>
                {currentEdit?.id === id ? (
                  <ScheduleEditor
                    form={currentEdit.form}
                    onChange={(fields) =>
                      setStartedEdit((edit) => edit && { ...edit, form: { ...edit.form, ...fields } })
                    }
                    action={action}
                    onSave={(form) =>
                      saveSchedule(currentEdit.revision, id, form, () => setStartedEdit(null))
                    }
                    onCancel={() => setStartedEdit(null)}
                  />
                ) : (
                  <ButtonRow>
                    <SettlementButton
                      label={t('edit')}
                      onPress={() => {
                        clearMessage();
                        setStartedEdit({ id, revision, form: toScheduleForm(schedule) });
                      }}
                      disabled={action.busy}
                    />
                    <SettlementButton
                      label={t('remove')}
                      onPress={() => run(() => removeSchedule(schedule, description), 'error')}
                      disabled={action.busy}
                    />
                  </ButtonRow>
                )}
              </VerticalGroup>
            );
          })}
          {currentEdit ? null : (
            <ScheduleEditor
              form={{ ...createEmptyScheduleForm(today, currency), ...draft }}
              // Saves the currency with the first input, so that it doesn't change later.
              onChange={(fields) => setDraft((previous) => ({ currency, ...previous, ...fields }))}
              action={action}
              onSave={(form) => saveSchedule(revision, randomUuid(), form, () => setDraft({}))}
            />
          )}
        </VerticalGroup>
      </Surface>
    </>
  );
}
