import type { SharedFile } from '@/src/platform/sharing';

/** The share sheet: whether there is one, and what it was given. */
export const shareSheet = { available: true, files: [] as (SharedFile & { uri: string })[] };

export const canShare = async (): Promise<boolean> => shareSheet.available;

export async function shareFile(uri: string, file: SharedFile): Promise<boolean> {
  if (!shareSheet.available) throw new Error('There is no share sheet.');
  shareSheet.files.push({ uri, ...file });
  return true;
}
