import { type ComponentType, useCallback, useEffect, useState } from 'react';
import { FigmaButton } from '@/src/design/FigmaButton';
import { LoadingScreen } from '@/src/design/LoadingScreen';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';

interface LazyRoomProps {
  /** A shared attempt, so that a room that did not come can be asked for again. */
  load: () => Promise<ComponentType>;
}

/** A room whose code comes when somebody opens it: the app's start doesn't wait for it. */
export function LazyRoom({ load }: LazyRoomProps) {
  const { t } = useTranslation('rooms');
  const [{ Room, missing }, setRoom] = useState<{ Room?: ComponentType; missing?: boolean }>({});
  const open = useCallback(() => {
    setRoom({});
    load().then(
      (Room) => setRoom({ Room }),
      () => setRoom({ missing: true }),
    );
  }, [load]);
  useEffect(open, [open]);

  if (Room) return <Room />;
  if (!missing) return <LoadingScreen label={t('opening')} />;
  return (
    <GateScreen art="error" title={t('missingTitle')} body={t('missingBody')}>
      <FigmaButton variant="outline" label={t('openAgain')} onPress={open} />
    </GateScreen>
  );
}
