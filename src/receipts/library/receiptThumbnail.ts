import { deleteFile } from '@/src/platform/files';
import { editImage, getImageSize, type ImageSize } from '@/src/platform/images';

const longestSide = 96;
const longestBase64 = 131_072;
const start = 'data:image/jpeg;base64,';

/** The longest address that is kept; the picture and what stands before it always fit. */
export const longestThumbnail = 131_104;

export const isThumbnail = (uri: unknown): uri is string =>
  typeof uri === 'string' && uri.startsWith(start) && uri.length <= longestThumbnail;

/** The size of a thumbnail; a small picture stays as it is. */
export function thumbnailSize({ width, height }: ImageSize): ImageSize {
  if (!(width > 0 && height > 0 && Number.isFinite(width + height))) {
    throw new Error('Invalid thumbnail dimensions');
  }
  const scale = Math.min(1, longestSide / Math.max(width, height));
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: scaled(width), height: scaled(height) };
}

/** Makes a picture so small that a month of them fits into a calendar. Gives it as a data address. */
export async function createReceiptThumbnail(uri: string): Promise<string> {
  const resize = thumbnailSize(await getImageSize(uri));
  const small = await editImage(uri, [{ resize }], { quality: 0.6, base64: true });
  await deleteFile(small.uri).catch(() => {});
  if (!small.base64 || small.base64.length > longestBase64) throw new Error('Invalid thumbnail encoding');
  return start + small.base64;
}
