import type { SharedFile } from '@/src/platform/sharing';

/** Simulates the phone's share sheet. `files` lists all files that the app has shared. */
export const fakeShareSheet = { isAvailable: true, files: [] as (SharedFile & { uri: string })[] };

export const canShare = async (): Promise<boolean> => fakeShareSheet.isAvailable;

export async function shareFile(uri: string, file: SharedFile): Promise<boolean> {
  if (!fakeShareSheet.isAvailable) throw new Error('There is no share sheet.');
  fakeShareSheet.files.push({ uri, ...file });
  return true;
}
