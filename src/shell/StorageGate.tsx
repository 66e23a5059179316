import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import { onDatabaseBusy } from '@/src/platform/database';
import { documentsFolder, listFolder } from '@/src/platform/files';
import { GateScreen } from './gates/GateScreen';
import { HideableContent } from './gates/HideableContent';

/** Shows an error message if the data on this device can't be opened. */
export function StorageGate({ children }: { children: ReactNode }) {
  const { t } = useTranslation('storage');
  const [isDatabaseBusy, setIsDatabaseBusy] = useState(false);
  const [isStorageMissing, setIsStorageMissing] = useState(false);
  useEffect(() => onDatabaseBusy(setIsDatabaseBusy), []);
  useEffect(() => {
    listFolder(`${documentsFolder}`).catch(({ name }) => setIsStorageMissing(name === 'NoPrivateFilesError'));
  }, []);

  if (isStorageMissing) return <GateScreen art="error" title={t('missingTitle')} body={t('missing')} />;
  return (
    <>
      <HideableContent hidden={isDatabaseBusy}>{children}</HideableContent>
      {isDatabaseBusy ? <GateScreen art="home" title={t('busyTitle')} body={t('busy')} /> : null}
    </>
  );
}
