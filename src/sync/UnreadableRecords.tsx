import { FigmaButton } from '@/src/design/FigmaButton';
import { Notice } from '@/src/design/Notice';
import { useTranslation } from '@/src/i18n/translator';
import { useGuestFinance } from './GuestFinanceProvider';

/** Stands where the figures would be while the device's own records cannot be read (`error` of `useGuestFinance`). */
export function UnreadableRecords() {
  const { t } = useTranslation('common');
  const { error, reload } = useGuestFinance();
  return (
    <Notice
      tone="warning"
      liveRegion="polite"
      body={t(error ?? '')}
      action={<FigmaButton variant="outline" size="medium" label={t('Thử lại')} onPress={reload} />}
    />
  );
}
