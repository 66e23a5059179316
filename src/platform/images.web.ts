import { randomUuid, toBase64 } from './encryption';
import { cacheFolder, readBytes, writeBytes } from './files';
import type { EditedImage, EditOptions, ImageSize, ImageStep } from './images';

export async function editImage(
  uri: string,
  steps: ImageStep[],
  { quality = 1, base64 = false }: EditOptions = {},
): Promise<EditedImage> {
  const imageBitmap = await openImage(uri);
  const canvas = steps.reduce(applyStep, drawOnNewCanvas(imageBitmap, imageBitmap));
  imageBitmap.close();

  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality });
  const bytes = new Uint8Array(await jpeg.arrayBuffer());
  const editedUri = `${cacheFolder}images/${randomUuid()}.jpg`;
  await writeBytes(editedUri, bytes);
  const { width, height } = canvas;
  return { uri: editedUri, width, height, ...(base64 && { base64: toBase64(bytes) }) };
}

export async function getImageSize(uri: string): Promise<ImageSize> {
  const imageBitmap = await openImage(uri);
  const { width, height } = imageBitmap;
  imageBitmap.close();
  return { width, height };
}

export async function openImageForDisplay(uri: string): Promise<{ uri: string; release(): void }> {
  if (!uri.startsWith('file:')) return { uri, release() {} };
  const blobUri = URL.createObjectURL(await readBlob(uri));
  return { uri: blobUri, release: () => URL.revokeObjectURL(blobUri) };
}

/** Reads an image. Browsers can't load "file:" URIs directly. */
const readBlob = async (uri: string): Promise<Blob> =>
  uri.startsWith('file:')
    ? new Blob([(await readBytes(uri)) as Uint8Array<ArrayBuffer>])
    : (await fetch(uri)).blob();

const openImage = async (uri: string): Promise<ImageBitmap> => createImageBitmap(await readBlob(uri));

function applyStep(canvas: OffscreenCanvas, step: ImageStep): OffscreenCanvas {
  if ('rotate' in step) return rotateCanvas(canvas, step.rotate);
  if ('crop' in step) {
    const { x, y, ...rotatedSize } = step.crop;
    return drawOnNewCanvas(canvas, rotatedSize, (canvasContext) => canvasContext.drawImage(canvas, -x, -y));
  }
  const { width, height } = step.resize;
  return drawOnNewCanvas(canvas, {
    width: width ?? (canvas.width * (height ?? canvas.height)) / canvas.height,
    height: height ?? (canvas.height * (width ?? canvas.width)) / canvas.width,
  });
}

function rotateCanvas(canvas: OffscreenCanvas, degrees: number): OffscreenCanvas {
  const angleInRadians = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angleInRadians)), Math.abs(Math.cos(angleInRadians))];
  const rotatedSize = {
    width: canvas.width * cos + canvas.height * sin,
    height: canvas.width * sin + canvas.height * cos,
  };
  return drawOnNewCanvas(canvas, rotatedSize, (canvasContext, { width, height }) => {
    canvasContext.translate(width / 2, height / 2);
    canvasContext.rotate(angleInRadians);
    canvasContext.drawImage(canvas, -canvas.width / 2, -canvas.height / 2);
  });
}

/** Draws a picture on a new canvas of the given size. */
function drawOnNewCanvas(
  source: CanvasImageSource,
  rotatedSize: ImageSize,
  paint = (canvasContext: OffscreenCanvasRenderingContext2D, { width, height }: ImageSize) =>
    canvasContext.drawImage(source, 0, 0, width, height),
): OffscreenCanvas {
  const canvas = new OffscreenCanvas(Math.round(rotatedSize.width), Math.round(rotatedSize.height));
  const canvasContext = canvas.getContext('2d');
  if (!canvasContext) throw new Error('The browser could not create a canvas for this picture.');
  canvasContext.imageSmoothingQuality = 'high';
  paint(canvasContext, canvas);
  return canvas;
}
