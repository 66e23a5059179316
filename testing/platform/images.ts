import { randomUuid, toBase64 } from '@/src/platform/encryption';
import { cacheFolder, writeBytes } from '@/src/platform/files';
import type { EditedImage, EditOptions, ImageSize, ImageStep } from '@/src/platform/images';

/** The sizes of all images that exist in a test, by URI. */
export const fakeImages = new Map<string, ImageSize>();

/**
 * Node can't edit images. The new file has the first and last bytes of a JPEG, and between them a JSON description of
 * the edit.
 */
export async function editImage(
  uri: string,
  steps: ImageStep[],
  { quality = 1, base64 = false }: EditOptions = {},
): Promise<EditedImage> {
  const size = steps.reduce(getSizeAfter, await getImageSize(uri));
  const description = new TextEncoder().encode(JSON.stringify({ ...size, steps, quality }));
  const bytes = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, ...description, 0xff, 0xd9]);
  const edited = `${cacheFolder}images/${randomUuid()}.jpg`;
  await writeBytes(edited, bytes);
  fakeImages.set(edited, size);
  return { uri: edited, ...size, ...(base64 && { base64: toBase64(bytes) }) };
}

function getSizeAfter({ width, height }: ImageSize, step: ImageStep): ImageSize {
  if ('rotate' in step) return step.rotate % 180 === 0 ? { width, height } : { width: height, height: width };
  if ('crop' in step) return { width: step.crop.width, height: step.crop.height };
  const { resize } = step;
  return {
    width: resize.width ?? Math.round((width * (resize.height ?? height)) / height),
    height: resize.height ?? Math.round((height * (resize.width ?? width)) / width),
  };
}

export async function getImageSize(uri: string): Promise<ImageSize> {
  const size = fakeImages.get(uri);
  if (!size) throw new Error(`No image at ${uri}.`);
  return size;
}

export const createDisplayUri = async (uri: string) => ({ uri, release() {} });
