import { editImage, getImageSize, type ImageSize } from '@/src/platform/images';

export const RECEIPT_IMAGE_MAX_SIDE = 1600;
export const RECEIPT_IMAGE_QUALITY = 0.7;

/** The size to which a photo shrinks, or null when it is small enough. */
export function receiptTargetSize(
  width: number,
  height: number,
  maxSide = RECEIPT_IMAGE_MAX_SIDE,
): ImageSize | null {
  const longer = Math.max(width, height);
  if (!(width > 0 && height > 0) || longer <= maxSide) return null;
  const scaled = (side: number) => Math.max(1, Math.round((side * maxSide) / longer));
  return { width: scaled(width), height: scaled(height) };
}

/** Makes a small JPEG of a receipt photo, a file of its own. Null when the photo is of a kind that can't be edited. */
export async function optimizedReceiptImage(uri: string): Promise<string | null> {
  try {
    const { width, height } = await getImageSize(uri);
    const size = receiptTargetSize(width, height);
    const steps = size ? [{ resize: size }] : [];
    return (await editImage(uri, steps, { quality: RECEIPT_IMAGE_QUALITY })).uri;
  } catch {
    return null;
  }
}
