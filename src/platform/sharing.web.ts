import { readBytes } from './files';
import type { SharedFile } from './sharing';

/** Always true, because the file is downloaded if it can't be shared. */
export const canShare = async (): Promise<boolean> => true;

export async function shareFile(uri: string, { title, mimeType }: SharedFile): Promise<boolean> {
  const name = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1));
  const bytes = (await readBytes(uri)) as Uint8Array<ArrayBuffer>;
  const file = new File([bytes], name, { type: mimeType });
  const shareData = { files: [file], title };
  if (!navigator.canShare?.(shareData)) return startDownload(file);
  try {
    await navigator.share(shareData);
    return true;
  } catch (error) {
    // "AbortError" means that the user canceled. After any other error, the file is downloaded.
    return (error as Error).name !== 'AbortError' && startDownload(file);
  }
}

function startDownload(file: File): true {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  return true;
}
