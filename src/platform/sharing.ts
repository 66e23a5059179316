import * as Sharing from 'expo-sharing';

export type SharedFile = { title: string; mimeType: string; appleFileType?: string };

export const canShare = (): Promise<boolean> => Sharing.isAvailableAsync();

/** Lets the user share a file with another app. */
export async function shareFile(
  uri: string,
  { title, mimeType, appleFileType }: SharedFile,
): Promise<boolean> {
  await Sharing.shareAsync(uri, { dialogTitle: title, mimeType, UTI: appleFileType });
  return true;
}
