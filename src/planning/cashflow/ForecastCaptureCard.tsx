import { useRouter } from 'expo-router';
import { useTranslation } from '@/src/i18n/translator';
import type { ForecastCaptureInput } from './capturedForecast';
import { ActionMessageLine, CardLine, SettlementButton, VerticalGroup } from './components';
import { forecastObservations } from './forecastObservations';
import { useCardAction } from './useCardAction';
import { useTaskGuard } from './useTaskGuard';

interface ForecastCaptureCardProps {
  owner: string;
  input: ForecastCaptureInput;
  disabled: boolean;
}

/** Lets the user save the current forecast, to compare it with the actual balances later. */
export function ForecastCaptureCard({ owner, input, disabled }: ForecastCaptureCardProps) {
  const { t } = useTranslation('forecastObservations');
  const router = useRouter();
  const { busy, message, run } = useCardAction();
  const createTaskGuard = useTaskGuard();

  const saveForecast = async () => {
    await forecastObservations.capture(owner, input, createTaskGuard().isCurrent);
    return 'captured';
  };

  return (
    <VerticalGroup framed>
      <CardLine kind="title">{t('captureTitle')}</CardLine>
      <CardLine kind="note">{t('captureNotice')}</CardLine>
      <SettlementButton
        label={t('capture')}
        onPress={() => run(saveForecast, 'error')}
        disabled={disabled || busy}
      />
      <ActionMessageLine message={message} t={t} />
      <SettlementButton label={t('open')} onPress={() => router.push('/forecast-observations-preview')} />
    </VerticalGroup>
  );
}
