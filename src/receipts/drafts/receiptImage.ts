import { editImage, getImageSize, type ImageSize } from '@/src/platform/images';

export const RECEIPT_IMAGE_MAX_SIDE = 1600;
export const RECEIPT_IMAGE_QUALITY = 0.7;

/** Returns the new size for a photo that is too large. Null if the photo is small enough. */
export function receiptTargetSize(
  width: number,
  height: number,
  maxSide = RECEIPT_IMAGE_MAX_SIDE,
): ImageSize | null {
  const longerSide = Math.max(width, height);
  if (!(width > 0 && height > 0) || longerSide <= maxSide) return null;
  const scaleSide = (side: number) => Math.max(1, Math.round((side * maxSide) / longerSide));
  return { width: scaleSide(width), height: scaleSide(height) };
}

/** Creates a smaller JPEG copy of a receipt photo. Returns null if the photo can't be edited. */
export async function createSmallReceiptImage(uri: string): Promise<string | null> {
  try {
    const { width, height } = await getImageSize(uri);
    const targetSize = receiptTargetSize(width, height);
    const editSteps = targetSize ? [{ resize: targetSize }] : [];
    return (await editImage(uri, editSteps, { quality: RECEIPT_IMAGE_QUALITY })).uri;
  } catch {
    return null;
  }
}
