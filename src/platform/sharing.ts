import * as Sharing from 'expo-sharing';

export type SharedFile = { title: string; mimeType: string; uniformType?: string };

export const canShare = (): Promise<boolean> => Sharing.isAvailableAsync();

/**
 * Resolves when the share sheet is closed. The result is false if the user canceled, but Android doesn't report that,
 * so it is always true there.
 */
export async function shareFile(uri: string, { title, mimeType, uniformType }: SharedFile): Promise<boolean> {
  await Sharing.shareAsync(uri, { dialogTitle: title, mimeType, UTI: uniformType });
  return true;
}
