import { deleteFile } from '@/src/platform/files';
import { editImage, getImageSize, type ImageSize } from '@/src/platform/images';

const maxSidePixels = 96;
const maxBase64Length = 131_072;
const dataUriPrefix = 'data:image/jpeg;base64,';

/** The maximum length of a thumbnail as a data URI. */
export const maxThumbnailLength = 131_104;

export const isThumbnail = (uri: unknown): uri is string =>
  typeof uri === 'string' && uri.startsWith(dataUriPrefix) && uri.length <= maxThumbnailLength;

/** Returns the size of the thumbnail. Small images keep their size. */
export function getThumbnailSize({ width, height }: ImageSize): ImageSize {
  if (!(width > 0 && height > 0 && Number.isFinite(width + height))) {
    throw new Error('Invalid thumbnail dimensions');
  }
  const scale = Math.min(1, maxSidePixels / Math.max(width, height));
  const scaleSide = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: scaleSide(width), height: scaleSide(height) };
}

/** Creates a small image for the calendar, and returns it as a data URI. */
export async function createReceiptThumbnail(uri: string): Promise<string> {
  const resize = getThumbnailSize(await getImageSize(uri));
  const thumbnail = await editImage(uri, [{ resize }], { quality: 0.6, base64: true });
  await deleteFile(thumbnail.uri).catch(() => {});
  if (!thumbnail.base64 || thumbnail.base64.length > maxBase64Length)
    throw new Error('Invalid thumbnail encoding');
  return dataUriPrefix + thumbnail.base64;
}
