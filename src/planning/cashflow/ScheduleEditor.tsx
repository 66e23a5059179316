import { View } from 'react-native';
import { PrimaryAction } from '@/src/design/actionButtons';
import { useTranslation } from '@/src/i18n/translator';
import { isUuid } from '@/src/ledger/recordChecks';
import { ChoiceField } from '@/src/management/ChoiceField';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { LabelledSwitch } from '../LabeledSwitch';
import { Block, CardLine, CurrencyField, EndingLine, SettlementButton, TypedField } from './components';
import type { ScheduleForm } from './scheduleForm';
import type { CardStep } from './useCardAction';

interface ScheduleEditorProps {
  form: ScheduleForm;
  onChange: (fields: Partial<ScheduleForm>) => void;
  /** The steps that the list takes, saving among them. */
  steps: Pick<CardStep, 'busy' | 'ending'>;
  onSave: (form: ScheduleForm) => void;
  /** Only for a schedule that exists. */
  onCancel?: () => void;
}

const frequencies = ['once', 'weekly', 'monthly'] as const;

export function ScheduleEditor({ form, onChange, steps, onSave, onCancel }: ScheduleEditorProps) {
  const { t } = useTranslation('cashflow');
  const { accounts } = useAccounts();
  const { busy, ending } = steps;

  const wallets = accounts.filter(
    ({ id, archived, currencyCode }) => !archived && currencyCode === form.currency && isUuid(id),
  );
  const walletId = wallets.some(({ id }) => id === form.walletId) ? form.walletId : '';

  return (
    <Block>
      <TypedField
        label={t('amount')}
        value={form.amount}
        onChangeText={(amount) => onChange({ amount })}
        keyboardType="numeric"
        editable={!busy}
      />
      <CardLine kind="note">{t('units')}</CardLine>
      <CurrencyField value={form.currency} onChange={(currency) => onChange({ currency })} editable={!busy} />
      <View>
        <ChoiceField
          label={t('cadence', { ns: 'subscriptions' })}
          options={frequencies.map((id) => ({ id, name: t(id) }))}
          chosen={form.frequency}
          onChoose={(frequency) => onChange({ frequency })}
          disabled={busy}
        />
      </View>
      <TypedField
        label={t('start')}
        value={form.startDay}
        onChangeText={(startDay) => onChange({ startDay })}
        keyboardType="numeric"
        editable={!busy}
      />
      <TypedField
        label={t('end')}
        value={form.endDay}
        onChangeText={(endDay) => onChange({ endDay })}
        keyboardType="numeric"
        editable={!busy}
      />
      <View>
        <ChoiceField
          label={t('walletScope')}
          options={[...wallets, { id: '', name: t('walletUnassigned') }]}
          chosen={walletId}
          onChoose={(id) => onChange({ walletId: id })}
          disabled={busy}
        />
      </View>
      <CardLine kind="note">{t('walletScopeHint')}</CardLine>
      <LabelledSwitch
        label={t(form.active ? 'active' : 'inactive')}
        on={form.active}
        onChange={(active) => onChange({ active })}
        disabled={busy}
      />
      <EndingLine ending={ending} t={t} />
      <PrimaryAction
        label={t('save')}
        busy={busy}
        disabled={form.amount.trim() === ''}
        onPress={() => onSave({ ...form, walletId })}
      />
      {onCancel ? <SettlementButton label={t('cancel')} onPress={onCancel} disabled={busy} /> : null}
    </Block>
  );
}
