import { randomUuid, toBase64 } from '@/src/platform/encryption';
import { cacheFolder, writeBytes } from '@/src/platform/files';
import type { EditedImage, EditOptions, ImageSize, ImageStep } from '@/src/platform/images';

/** The size of each simulated image, by URI. */
export const fakeImages = new Map<string, ImageSize>();

/** Simulates editing an image. The new file contains only a description of the edits. */
export async function editImage(
  uri: string,
  steps: ImageStep[],
  { quality = 1, base64 = false }: EditOptions = {},
): Promise<EditedImage> {
  const editedSize = steps.reduce(getSizeAfterStep, await getImageSize(uri));
  const editDescription = new TextEncoder().encode(JSON.stringify({ ...editedSize, steps, quality }));
  const bytes = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, ...editDescription, 0xff, 0xd9]);
  const editedUri = `${cacheFolder}images/${randomUuid()}.jpg`;
  await writeBytes(editedUri, bytes);
  fakeImages.set(editedUri, editedSize);
  return { uri: editedUri, ...editedSize, ...(base64 && { base64: toBase64(bytes) }) };
}

function getSizeAfterStep({ width, height }: ImageSize, step: ImageStep): ImageSize {
  if ('rotate' in step) return step.rotate % 180 === 0 ? { width, height } : { width: height, height: width };
  if ('crop' in step) return { width: step.crop.width, height: step.crop.height };
  const { resize } = step;
  return {
    width: resize.width ?? Math.round((width * (resize.height ?? height)) / height),
    height: resize.height ?? Math.round((height * (resize.width ?? width)) / width),
  };
}

export async function getImageSize(uri: string): Promise<ImageSize> {
  const editedSize = fakeImages.get(uri);
  if (!editedSize) throw new Error(`No image at ${uri}.`);
  return editedSize;
}

export const openImageForDisplay = async (uri: string) => ({ uri, release() {} });
