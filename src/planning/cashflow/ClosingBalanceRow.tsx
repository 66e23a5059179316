import { useState } from 'react';
import { PrimaryAction } from '@/src/design/actionButtons';
import { useAppTheme } from '@/src/design/appearance';
import { formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { LabeledSwitch } from '../LabeledSwitch';
import { parseScenarioMoney } from './calculateCashflow';
import type { CapturedForecast } from './capturedForecast';
import { ActionMessageLine, CardLine, SettlementButton, TextField, VerticalGroup } from './components';
import { forecastObservations } from './forecastObservations';
import { tryOrNull } from './tryOrNull';
import { useCardAction } from './useCardAction';
import { useTaskGuard } from './useTaskGuard';

interface ClosingBalanceRowProps {
  owner: string;
  forecast: CapturedForecast;
  day: string;
  predictedBalance: number;
  /** The balance that the user has entered, if any. */
  actualBalance: number | undefined;
  isDayOver: boolean;
  /** False if a wallet of the forecast no longer exists. */
  canEdit: boolean;
  formatAmount: (amount: number) => string;
}

/** Shows the predicted balance for the end of a day, and lets the user enter the actual balance. */
export function ClosingBalanceRow(props: ClosingBalanceRowProps) {
  const { owner, forecast, day, predictedBalance, actualBalance, isDayOver, canEdit, formatAmount } = props;
  const { t } = useTranslation('forecastObservations');
  const { language } = useAppTheme();
  const { busy, message, run, clearMessage } = useCardAction();
  const createTaskGuard = useTaskGuard();
  const [isEditing, setIsEditing] = useState(false);
  const formattedDay = formatCalendarDate(day, language);

  const saveBalance = (balance: number) =>
    run(async () => {
      const { id, revision } = forecast;
      await forecastObservations.observe(owner, id, revision, day, balance, createTaskGuard().isCurrent);
      setIsEditing(false);
      return 'saved';
    }, 'error');

  return (
    <VerticalGroup framed>
      <CardLine>{formattedDay}</CardLine>
      <CardLine kind="note">{t('predicted', { amount: formatAmount(predictedBalance) })}</CardLine>
      <CardLine kind="note">
        {actualBalance === undefined ? t('missing') : t('observed', { amount: formatAmount(actualBalance) })}
      </CardLine>
      {isDayOver ? null : <CardLine kind="note">{t('notClosed')}</CardLine>}
      {isDayOver && canEdit && !isEditing ? (
        <SettlementButton
          label={t(actualBalance === undefined ? 'record' : 'correct', { day: formattedDay })}
          onPress={() => {
            clearMessage();
            setIsEditing(true);
          }}
        />
      ) : null}
      {isEditing ? (
        <ClosingBalanceForm
          currency={forecast.input.currency}
          busy={busy}
          onSave={saveBalance}
          onCancel={() => setIsEditing(false)}
        />
      ) : null}
      <ActionMessageLine message={message} t={t} />
    </VerticalGroup>
  );
}

interface ClosingBalanceFormProps {
  currency: string;
  busy: boolean;
  onSave: (balance: number) => void;
  onCancel: () => void;
}

function ClosingBalanceForm({ currency, busy, onSave, onCancel }: ClosingBalanceFormProps) {
  const { t } = useTranslation('forecastObservations');
  const [text, setText] = useState('');
  const [confirmed, setConfirmed] = useState(false);
  const balance = tryOrNull(() => parseScenarioMoney(text.trim()));
  return (
    <>
      <TextField
        label={t('balance')}
        value={text}
        onChangeText={setText}
        placeholder={t('minorUnits', { currency })}
        keyboardType="numeric"
        editable={!busy}
      />
      <CardLine kind="note">{t('units', { ns: 'cashflow' })}</CardLine>
      <LabeledSwitch label={t('confirm')} isOn={confirmed} onChange={setConfirmed} disabled={busy} />
      <PrimaryAction
        label={t('save')}
        busy={busy}
        disabled={balance === null || !confirmed}
        onPress={() => balance !== null && onSave(balance)}
      />
      <SettlementButton label={t('cancel')} onPress={onCancel} disabled={busy} />
    </>
  );
}
