import { cacheFolder, deleteFile, downloadFile, writeBase64 } from '@/src/platform/files';
import { canShare, shareFile } from '@/src/platform/sharing';

/** Returns the photo as a file that other apps can open. */
export async function shareableReceiptUri(uri: string, name: string): Promise<string> {
  if (!cacheFolder) throw new Error('Cache unavailable');
  if (uri.startsWith('file://')) return uri;
  const file = `${cacheFolder}${name.replace(/[^A-Za-z0-9_.-]+/g, '-')}.jpg`;
  if (uri.startsWith('data:')) {
    await writeBase64(file, uri.slice(uri.indexOf(',') + 1));
    return file;
  }
  const { status } = await downloadFile(uri, file);
  if (status !== 200) {
    await deleteFile(file);
    throw new Error(`The photo could not be downloaded: ${status}`);
  }
  return file;
}

/** Opens the share dialog of the device with a receipt photo. */
export async function shareReceiptPhoto(uri: string, title: string, dialogTitle: string): Promise<void> {
  const file = await shareableReceiptUri(uri, `tandry-${title}`);
  if (!(await canShare())) throw new Error('Sharing unavailable');
  await shareFile(file, { title: dialogTitle, mimeType: 'image/jpeg' });
}
