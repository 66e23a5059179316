import { useRouter } from 'expo-router';
import { useTranslation } from '@/src/i18n/translator';
import type { ForecastCaptureInput } from './capturedForecast';
import { Block, CardLine, EndingLine, SettlementButton } from './components';
import { forecastObservations } from './forecastObservations';
import { useCardStep } from './useCardAction';
import { useStay } from './useTaskGuard';

interface ForecastCaptureCardProps {
  owner: string;
  input: ForecastCaptureInput;
  disabled: boolean;
}

/** Keeps the forecast as it is now, to see later how good it was. */
export function ForecastCaptureCard({ owner, input, disabled }: ForecastCaptureCardProps) {
  const { t } = useTranslation('forecastObservations');
  const router = useRouter();
  const { busy, ending, take } = useCardStep();
  const stay = useStay();

  const capture = async () => {
    await forecastObservations.capture(owner, input, stay().isHere);
    return 'captured';
  };

  return (
    <Block framed>
      <CardLine kind="title">{t('captureTitle')}</CardLine>
      <CardLine kind="note">{t('captureNotice')}</CardLine>
      <SettlementButton
        label={t('capture')}
        onPress={() => take(capture, 'error')}
        disabled={disabled || busy}
      />
      <EndingLine ending={ending} t={t} />
      <SettlementButton label={t('open')} onPress={() => router.push('/forecast-observations-preview')} />
    </Block>
  );
}
