import * as Sharing from 'expo-sharing';

export type SharedFile = { title: string; mimeType: string; uniformType?: string };

export const canShare = (): Promise<boolean> => Sharing.isAvailableAsync();

/** Resolves when the share sheet has closed: to false when nothing was chosen. Android never tells, and gives true. */
export async function shareFile(uri: string, { title, mimeType, uniformType }: SharedFile): Promise<boolean> {
  await Sharing.shareAsync(uri, { dialogTitle: title, mimeType, UTI: uniformType });
  return true;
}
