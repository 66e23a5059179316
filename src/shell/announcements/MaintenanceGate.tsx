import type { ReactNode } from 'react';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { GateCard, GateText } from '@/src/shell/gates/GateCard';
import { useAnnouncements } from './AnnouncementsProvider';

/** Replaces the whole app with a message during maintenance. */
export function MaintenanceGate({ children }: { children: ReactNode }) {
  const { t } = useTranslation('common');
  const { gate, refresh } = useAnnouncements();
  if (!gate) return children;
  const { title, body, endsAt } = gate;
  return (
    <GateCard chip={t('Bảo trì')} title={title || t('TanDry đang bảo trì')} body={body}>
      {endsAt ? (
        <GateText>{t('Dự kiến xong lúc {{time}}', { time: new Date(endsAt).toLocaleString() })}</GateText>
      ) : null}
      <GateText>{t('Dữ liệu trên điện thoại của bạn vẫn được giữ nguyên.')}</GateText>
      <FigmaButton fullWidth label={t('Thử lại')} onPress={refresh} />
    </GateCard>
  );
}
