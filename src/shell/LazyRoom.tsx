import { type ComponentType, useCallback, useEffect, useState } from 'react';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';
import { WaitingScreen } from './gates/WaitingScreen';

interface LazyRoomProps {
  /** Imports the room. Always the same function. */
  load: () => Promise<ComponentType>;
}

/** A room that is no part of the first script: it comes when somebody opens it, and is asked for again if it doesn't. */
export function LazyRoom({ load }: LazyRoomProps) {
  const { t } = useTranslation('common');
  const [room, setRoom] = useState<{ Room: ComponentType } | 'failed' | null>(null);

  const open = useCallback(() => {
    setRoom(null);
    load().then(
      (Room) => setRoom({ Room }),
      () => setRoom('failed'),
    );
  }, [load]);
  useEffect(open, [open]);

  if (room === null) return <WaitingScreen label={t('Đang xử lý')} />;
  if (room !== 'failed') return <room.Room />;
  return (
    <GateScreen
      art="home"
      title={t('Chưa tải được dữ liệu')}
      body={t('Chưa mở được trang. Hãy kiểm tra kết nối và thử lại.', { ns: 'profile' })}
    >
      <FigmaButton label={t('Thử lại')} onPress={open} />
    </GateScreen>
  );
}
