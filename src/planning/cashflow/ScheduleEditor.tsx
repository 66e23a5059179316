import { View } from 'react-native';
import { PrimaryAction } from '@/src/design/actionButtons';
import { useTranslation } from '@/src/i18n/translator';
import { isUuid } from '@/src/ledger/recordChecks';
import { ChoiceField } from '@/src/management/ChoiceField';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { LabeledSwitch } from '../LabeledSwitch';
import {
  ActionMessageLine,
  CardLine,
  CurrencyField,
  SettlementButton,
  TextField,
  VerticalGroup,
} from './components';
import type { ScheduleForm } from './scheduleForm';
import type { CardAction } from './useCardAction';

interface ScheduleEditorProps {
  form: ScheduleForm;
  onChange: (fields: Partial<ScheduleForm>) => void;
  /** The current action, for example saving the schedule. */
  action: Pick<CardAction, 'busy' | 'message'>;
  onSave: (form: ScheduleForm) => void;
  /** Called when the user cancels the edit. Undefined for a new schedule. */
  onCancel?: () => void;
}

const frequencies = ['once', 'weekly', 'monthly'] as const;

export function ScheduleEditor({ form, onChange, action, onSave, onCancel }: ScheduleEditorProps) {
  const { t } = useTranslation('cashflow');
  const { accounts } = useAccounts();
  const { busy, message } = action;

  const wallets = accounts.filter(
    ({ id, archived, currencyCode }) => !archived && currencyCode === form.currency && isUuid(id),
  );
  const walletId = wallets.some(({ id }) => id === form.walletId) ? form.walletId : '';

  return (
    <VerticalGroup>
      <TextField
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
          selectedId={form.frequency}
          onChoose={(frequency) => onChange({ frequency })}
          disabled={busy}
        />
      </View>
      <TextField
        label={t('start')}
        value={form.startDay}
        onChangeText={(startDay) => onChange({ startDay })}
        keyboardType="numeric"
        editable={!busy}
      />
      <TextField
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
          selectedId={walletId}
          onChoose={(id) => onChange({ walletId: id })}
          disabled={busy}
        />
      </View>
      <CardLine kind="note">{t('walletScopeHint')}</CardLine>
      <LabeledSwitch
        label={t(form.active ? 'active' : 'inactive')}
        isOn={form.active}
        onChange={(active) => onChange({ active })}
        disabled={busy}
      />
      <ActionMessageLine message={message} t={t} />
      <PrimaryAction
        label={t('save')}
        busy={busy}
        disabled={form.amount.trim() === ''}
        onPress={() => onSave({ ...form, walletId })}
      />
      {onCancel ? <SettlementButton label={t('cancel')} onPress={onCancel} disabled={busy} /> : null}
    </VerticalGroup>
  );
}
