import { randomUuid, toBase64 } from '@/src/platform/encryption';
import { cacheFolder, writeBytes } from '@/src/platform/files';
import type { EditedImage, EditOptions, ImageSize, ImageStep } from '@/src/platform/images';

/** The pictures that a test has, by address. Every other address is no picture. */
export const pictures = new Map<string, ImageSize>();

/** Node cannot draw: the new file begins like a JPEG and tells in words how it was made. */
export async function editImage(
  uri: string,
  steps: ImageStep[],
  { quality = 1, base64 = false }: EditOptions = {},
): Promise<EditedImage> {
  const size = steps.reduce(sizeAfter, await getImageSize(uri));
  const story = new TextEncoder().encode(JSON.stringify({ ...size, steps, quality }));
  const bytes = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, ...story, 0xff, 0xd9]);
  const edited = `${cacheFolder}images/${randomUuid()}.jpg`;
  await writeBytes(edited, bytes);
  pictures.set(edited, size);
  return { uri: edited, ...size, ...(base64 && { base64: toBase64(bytes) }) };
}

function sizeAfter({ width, height }: ImageSize, step: ImageStep): ImageSize {
  if ('rotate' in step) return step.rotate % 180 === 0 ? { width, height } : { width: height, height: width };
  if ('crop' in step) return { width: step.crop.width, height: step.crop.height };
  const { resize } = step;
  return {
    width: resize.width ?? Math.round((width * (resize.height ?? height)) / height),
    height: resize.height ?? Math.round((height * (resize.width ?? width)) / width),
  };
}

export async function getImageSize(uri: string): Promise<ImageSize> {
  const size = pictures.get(uri);
  if (!size) throw new Error(`No picture at ${uri}.`);
  return size;
}

export const createDisplayUri = async (uri: string) => ({ uri, release() {} });
