import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import { onDatabaseBusy } from '@/src/platform/database';
import { documentsFolder, listFolder } from '@/src/platform/files';
import { GateScreen } from './gates/GateScreen';
import { Veil } from './gates/HideableContent';

/** Says in a sentence why a browser keeps TanDry from its data. On a phone there is nothing to say. */
export function StorageGate({ children }: { children: ReactNode }) {
  const { t } = useTranslation('storage');
  const [busy, setBusy] = useState(false);
  const [missing, setMissing] = useState(false);
  useEffect(() => onDatabaseBusy(setBusy), []);
  useEffect(() => {
    listFolder(`${documentsFolder}`).catch(({ name }) => setMissing(name === 'NoPrivateFilesError'));
  }, []);

  if (missing) return <GateScreen art="error" title={t('missingTitle')} body={t('missing')} />;
  return (
    <>
      <Veil drawn={busy}>{children}</Veil>
      {busy ? <GateScreen art="home" title={t('busyTitle')} body={t('busy')} /> : null}
    </>
  );
}
