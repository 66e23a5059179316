import { randomUuid } from '@/src/platform/encryption';
import { cacheFolder, writeText } from '@/src/platform/files';
import { canShare } from '@/src/platform/sharing';
import { tandryApi } from '@/src/session/tandryApi';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { deleteTemporaryFiles, shareExportFile, shareText } from '../sharedFiles';
import { requireCloud } from './accountBackup';
import { financeCsv } from './financeCsv';

/** Shares all data except the photos as an unencrypted JSON file. */
export async function exportAndShareFinance(accessToken: string, userId: string): Promise<void> {
  if (!tandryApi || !cacheFolder) throw new Error('Export is unavailable.');
  const financeExport = await tandryApi.exportFinance(accessToken);
  await deleteTemporaryFiles().catch(() => {});
  const fileUri = `${cacheFolder}tandry-export-${financeExport.exportedAt.slice(0, 10)}-${randomUuid()}.json`;
  await withLocalOwnerAccess(userId, () => writeText(fileUri, JSON.stringify(financeExport, null, 2)));
  if (!(await canShare())) throw new Error('Sharing is unavailable.');
  await shareExportFile(fileUri, {
    title: 'Lưu bản export TanDry',
    mimeType: 'application/json',
    appleFileType: 'public.json',
  });
}

export async function exportFinanceCsv(accessToken: string, userId: string): Promise<void> {
  const { api } = await requireCloud();
  const { data } = await api.exportFinance(accessToken);
  await shareText(userId, financeCsv(data), 'csv', 'text/csv');
}
