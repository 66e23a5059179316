import { ProgressBar } from '@/src/design/ProgressBar';
import { useTranslation } from '@/src/i18n/translator';

export function UpdateProgress({ percent }: { percent: number }) {
  const { t } = useTranslation('updates');
  return <ProgressBar label={t('progress')} value={percent} max={100} />;
}
