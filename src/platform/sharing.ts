import * as Sharing from 'expo-sharing';

export type SharedFile = { title: string; mimeType: string; appleFileType?: string };

export const canShare = (): Promise<boolean> => Sharing.isAvailableAsync();

/**
 * Opens the share sheet. Returns false if the user cancels. Android doesn't report this, so the result is always true
 * there.
 */
export async function shareFile(
  uri: string,
  { title, mimeType, appleFileType }: SharedFile,
): Promise<boolean> {
  await Sharing.shareAsync(uri, { dialogTitle: title, mimeType, UTI: appleFileType });
  return true;
}
