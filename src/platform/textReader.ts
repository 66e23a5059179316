import TextRecognition, { type TextElement, type TextLine } from '@react-native-ml-kit/text-recognition';
import { randomUuid } from './encryption';
import { deleteFile } from './files';
import { editImage, getImageSize, type ImageSize, type ImageStep } from './images';
import { withPhotoLock } from './photoLock';

export type QuarterTurn = 0 | 90 | 180 | 270;

export interface BoundingBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface RecognizedWord extends BoundingBox {
  text: string;
  /** How certain the text recognition is, from 0 to 1. */
  confidence?: number;
}

export interface RecognizedLine extends RecognizedWord {
  /** The direction of the text in degrees: 0 is to the right, 90 is down. */
  angle: number;
  elements: RecognizedWord[];
}

export interface RecognitionResult {
  lines: RecognizedLine[];
  width: number;
  height: number;
  durationMs: number;
  /** True if the photo was not read again, because the result was already known. */
  reused: boolean;
}

/** Reads the text in photos, without an internet connection. */
export interface TextReader {
  /** Loads the text recognition, so that the first photo is read faster. */
  prepare(): Promise<void>;
  /** Opens a photo. Call close() when it is no longer needed. */
  open(imageUri: string): Promise<{ id: string }>;
  /** Rotates the photo clockwise. Returns its new size. */
  select(id: string, rotation: QuarterTurn): Promise<ImageSize>;
  inspect(id: string, timeoutMs: number): Promise<RecognitionResult>;
  /** Reads the photo and finds the direction of its text. */
  direction(id: string, timeoutMs: number): Promise<RecognitionResult>;
  /** Reads the whole photo, not only the paper. */
  inspectWhole?(id: string, timeoutMs: number): Promise<RecognitionResult>;
  /** Reads only a part of the photo. */
  crop(
    id: string,
    originX: number,
    originY: number,
    width: number,
    height: number,
    timeoutMs: number,
  ): Promise<RecognitionResult>;
  close(id: string): Promise<void>;
}

interface OpenedPhoto extends ImageSize {
  uri: string;
  rotation: QuarterTurn;
}

const openedPhotos = new Map<string, OpenedPhoto>();

function getOpenedPhoto(id: string): OpenedPhoto {
  const photo = openedPhotos.get(id);
  if (!photo) throw new Error('This photo is not open.');
  return photo;
}

const getRotatedSize = ({ width, height, rotation }: OpenedPhoto): ImageSize =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };

/** Reads the text in a photo. */
async function recognizeText(
  uri: string,
  imageSteps: ImageStep[],
  size: ImageSize,
  timeoutMs: number,
): Promise<RecognitionResult> {
  const startTime = Date.now();
  // Reads one photo at a time.
  const recognizeFile = (uri: string) =>
    withPhotoLock(() => withTimeout(timeoutMs, TextRecognition.recognize(uri)));
  const recognizeEditedCopy = async () => {
    if (imageSteps.length === 0) return recognizeFile(uri);
    const editedCopy = await editImage(uri, imageSteps);
    try {
      return await recognizeFile(editedCopy.uri);
    } finally {
      await deleteFile(editedCopy.uri);
    }
  };
  const { blocks } = await recognizeEditedCopy();
  return {
    lines: blocks.flatMap((block) => block.lines).flatMap(toRecognizedLine),
    ...size,
    durationMs: Date.now() - startTime,
    reused: false,
  };
}

function withTimeout<T>(timeoutMs: number, promise: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const timeoutPromise = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('OCR_TIMEOUT')), timeoutMs);
  });
  return Promise.race([promise, timeoutPromise]).finally(() => clearTimeout(timer));
}

const getRotationSteps = (rotation: number): ImageStep[] =>
  rotation % 360 === 0 ? [] : [{ rotate: rotation % 360 }];

const toRecognizedLine = (line: TextLine): RecognizedLine[] =>
  toRecognizedWord(line).map((word) => ({
    ...word,
    angle: getAngle(line),
    elements: line.elements.flatMap(toRecognizedWord),
  }));

function toRecognizedWord({ text, frame }: TextLine | TextElement): RecognizedWord[] {
  if (!frame) return [];
  const { left, top, width, height } = frame;
  return [{ text, left, top, right: left + width, bottom: top + height }];
}

/** Returns the direction of the text in degrees. */
function getAngle({ cornerPoints }: TextLine): number {
  if (!cornerPoints) return 0;
  const [startTime, end] = cornerPoints;
  return (Math.atan2(end.y - startTime.y, end.x - startTime.x) * 180) / Math.PI;
}

export const textReader: TextReader = {
  // Does nothing, because nothing has to be loaded in advance on phones.
  async prepare() {},

  async open(imageUri) {
    const id = randomUuid();
    openedPhotos.set(id, { uri: imageUri, ...(await getImageSize(imageUri)), rotation: 0 });
    return { id };
  },

  async select(id, rotation) {
    const photo = getOpenedPhoto(id);
    photo.rotation = rotation;
    return getRotatedSize(photo);
  },

  async inspect(id, timeoutMs) {
    const photo = getOpenedPhoto(id);
    return recognizeText(photo.uri, getRotationSteps(photo.rotation), getRotatedSize(photo), timeoutMs);
  },

  /** Rotates the photo by 90 degrees, because the direction of vertical text is easier to find. */
  async direction(id, timeoutMs) {
    const photo = getOpenedPhoto(id);
    const result = await recognizeText(
      photo.uri,
      getRotationSteps(photo.rotation + 90),
      getRotatedSize(photo),
      timeoutMs,
    );
    return { ...result, lines: result.lines.map((line) => ({ ...line, angle: line.angle - 90 })) };
  },

  async crop(id, x, y, width, height, timeoutMs) {
    const { uri, rotation } = getOpenedPhoto(id);
    const imageSteps = [...getRotationSteps(rotation), { crop: { x, y, width, height } }];
    return recognizeText(uri, imageSteps, { width, height }, timeoutMs);
  },

  async close(id) {
    openedPhotos.delete(id);
  },
};
