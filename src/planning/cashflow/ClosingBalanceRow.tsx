import { useState } from 'react';
import { PrimaryAction } from '@/src/design/actionButtons';
import { useAppTheme } from '@/src/design/appearance';
import { formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { LabelledSwitch } from '../LabeledSwitch';
import { parseScenarioMoney } from './calculateCashflow';
import type { CapturedForecast } from './capturedForecast';
import { Block, CardLine, EndingLine, SettlementButton, TypedField } from './components';
import { forecastObservations } from './forecastObservations';
import { attempt } from './tryOrNull';
import { useCardStep } from './useCardAction';
import { useStay } from './useTaskGuard';

interface ClosingRowProps {
  owner: string;
  forecast: CapturedForecast;
  day: string;
  predicted: number;
  /** What the person found in their wallets. */
  observed: number | undefined;
  /** The day is over. */
  closed: boolean;
  /** All wallets of the forecast are there to look into. */
  editable: boolean;
  money: (amount: number) => string;
}

/** One day of a forecast, and what was really there when it ended. */
export function ClosingRow(props: ClosingRowProps) {
  const { owner, forecast, day, predicted, observed, closed, editable, money } = props;
  const { t } = useTranslation('forecastObservations');
  const { language } = useAppTheme();
  const { busy, ending, take, forget } = useCardStep();
  const stay = useStay();
  const [entering, setEntering] = useState(false);
  const date = formatCalendarDate(day, language);

  const save = (balance: number) =>
    take(async () => {
      const { id, revision } = forecast;
      await forecastObservations.observe(owner, id, revision, day, balance, stay().isHere);
      setEntering(false);
      return 'saved';
    }, 'error');

  return (
    <Block framed>
      <CardLine>{date}</CardLine>
      <CardLine kind="note">{t('predicted', { amount: money(predicted) })}</CardLine>
      <CardLine kind="note">
        {observed === undefined ? t('missing') : t('observed', { amount: money(observed) })}
      </CardLine>
      {closed ? null : <CardLine kind="note">{t('notClosed')}</CardLine>}
      {closed && editable && !entering ? (
        <SettlementButton
          label={t(observed === undefined ? 'record' : 'correct', { day: date })}
          onPress={() => {
            forget();
            setEntering(true);
          }}
        />
      ) : null}
      {entering ? (
        <ClosingEntry
          currency={forecast.input.currency}
          busy={busy}
          onSave={save}
          onCancel={() => setEntering(false)}
        />
      ) : null}
      <EndingLine ending={ending} t={t} />
    </Block>
  );
}

interface ClosingEntryProps {
  currency: string;
  busy: boolean;
  onSave: (balance: number) => void;
  onCancel: () => void;
}

function ClosingEntry({ currency, busy, onSave, onCancel }: ClosingEntryProps) {
  const { t } = useTranslation('forecastObservations');
  const [text, setText] = useState('');
  const [confirmed, setConfirmed] = useState(false);
  const balance = attempt(() => parseScenarioMoney(text.trim()));
  return (
    <>
      <TypedField
        label={t('balance')}
        value={text}
        onChangeText={setText}
        placeholder={t('minorUnits', { currency })}
        keyboardType="numeric"
        editable={!busy}
      />
      <CardLine kind="note">{t('units', { ns: 'cashflow' })}</CardLine>
      <LabelledSwitch label={t('confirm')} on={confirmed} onChange={setConfirmed} disabled={busy} />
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
