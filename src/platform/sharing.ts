import * as Sharing from 'expo-sharing';

export type SharedFile = { title: string; mimeType: string; uniformType?: string };

export const canShare = (): Promise<boolean> => Sharing.isAvailableAsync();

/** Resolves when the share sheet has closed, whether or not something was shared. */
export async function shareFile(uri: string, { title, mimeType, uniformType }: SharedFile): Promise<void> {
  await Sharing.shareAsync(uri, { dialogTitle: title, mimeType, UTI: uniformType });
}
