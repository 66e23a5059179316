import { readBytes } from './files';
import type { SharedFile } from './sharing';

/** What a browser cannot share, it can download. */
export const canShare = async (): Promise<boolean> => true;

export async function shareFile(uri: string, { title, mimeType }: SharedFile): Promise<boolean> {
  const name = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1));
  const bytes = (await readBytes(uri)) as Uint8Array<ArrayBuffer>;
  const file = new File([bytes], name, { type: mimeType });
  const shared = { files: [file], title };
  if (!navigator.canShare?.(shared)) return download(file);
  try {
    await navigator.share(shared);
    return true;
  } catch (error) {
    // The person closed the share sheet. Any other failure leaves the download, e.g. when making the
    // file took so long that the browser has forgotten the press of the button.
    return (error as Error).name !== 'AbortError' && download(file);
  }
}

function download(file: File): true {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  return true;
}
