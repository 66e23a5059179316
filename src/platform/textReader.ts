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
  /** From 0 to 1. Missing if the recognizer doesn't report it. */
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
  /** True if the photo was read before and this is the stored result. */
  reused: boolean;
}

/** Recognizes text in photos on the device. If a call takes longer than `timeoutMs`, it rejects with "OCR_TIMEOUT". */
export interface TextReader {
  /** Loads the recognition model. */
  prepare(): Promise<void>;
  /**
   * Accepts any URI from the camera or the photo picker. Call close() afterwards, because an open photo takes a lot of
   * memory.
   */
  open(imageUri: string): Promise<{ id: string }>;
  /**
   * Sets the clockwise rotation relative to the original photo. All positions are then in pixels of the rotated photo.
   */
  select(id: string, rotation: QuarterTurn): Promise<ImageSize>;
  inspect(id: string, timeoutMs: number): Promise<RecognitionResult>;
  /** Detects the direction of the text more reliably than `inspect`. */
  direction(id: string, timeoutMs: number): Promise<RecognitionResult>;
  /** Reads the whole photo. Only implemented by readers whose `inspect` crops the photo to the paper. */
  inspectWhole?(id: string, timeoutMs: number): Promise<RecognitionResult>;
  /** Reads a part of the photo. Positions are relative to its top left corner. */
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

interface OpenPhoto extends ImageSize {
  uri: string;
  rotation: QuarterTurn;
}

const photos = new Map<string, OpenPhoto>();

function getOpenPhoto(id: string): OpenPhoto {
  const photo = photos.get(id);
  if (!photo) throw new Error('This photo is not open.');
  return photo;
}

const getRotatedSize = ({ width, height, rotation }: OpenPhoto): ImageSize =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };

/**
 * The recognizer reads only whole files. So a rotated or cropped copy is created if necessary, and deleted afterwards.
 */
async function recognizeText(
  uri: string,
  steps: ImageStep[],
  size: ImageSize,
  timeoutMs: number,
): Promise<RecognitionResult> {
  const start = Date.now();
  // The timeout starts when the lock is free. If a recognition never ends, the lock is released after the timeout.
  const recognizeFile = (uri: string) =>
    withPhotoLock(() => withTimeout(timeoutMs, TextRecognition.recognize(uri)));
  const recognizeEdited = async () => {
    if (steps.length === 0) return recognizeFile(uri);
    const copy = await editImage(uri, steps);
    try {
      return await recognizeFile(copy.uri);
    } finally {
      await deleteFile(copy.uri);
    }
  };
  const { blocks } = await recognizeEdited();
  return {
    lines: blocks.flatMap((block) => block.lines).flatMap(toRecognizedLine),
    ...size,
    durationMs: Date.now() - start,
    reused: false,
  };
}

function withTimeout<T>(timeoutMs: number, promise: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('OCR_TIMEOUT')), timeoutMs);
  });
  return Promise.race([promise, timeout]).finally(() => clearTimeout(timer));
}

const rotationSteps = (rotation: number): ImageStep[] =>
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

/** The corners are listed clockwise, from the start of the text. */
function getAngle({ cornerPoints }: TextLine): number {
  if (!cornerPoints) return 0;
  const [start, end] = cornerPoints;
  return (Math.atan2(end.y - start.y, end.x - start.x) * 180) / Math.PI;
}

export const textReader: TextReader = {
  // Nothing to do, because the recognizer loads its model within milliseconds when it reads the first photo.
  async prepare() {},

  async open(imageUri) {
    const id = randomUuid();
    photos.set(id, { uri: imageUri, ...(await getImageSize(imageUri)), rotation: 0 });
    return { id };
  },

  async select(id, rotation) {
    const photo = getOpenPhoto(id);
    photo.rotation = rotation;
    return getRotatedSize(photo);
  },

  async inspect(id, timeoutMs) {
    const photo = getOpenPhoto(id);
    return recognizeText(photo.uri, rotationSteps(photo.rotation), getRotatedSize(photo), timeoutMs);
  },

  /**
   * Reads the photo with an additional rotation of 90 degrees, because text that runs up or down is then easier to
   * find.
   */
  async direction(id, timeoutMs) {
    const photo = getOpenPhoto(id);
    const reading = await recognizeText(
      photo.uri,
      rotationSteps(photo.rotation + 90),
      getRotatedSize(photo),
      timeoutMs,
    );
    return { ...reading, lines: reading.lines.map((line) => ({ ...line, angle: line.angle - 90 })) };
  },

  async crop(id, x, y, width, height, timeoutMs) {
    const { uri, rotation } = getOpenPhoto(id);
    const steps = [...rotationSteps(rotation), { crop: { x, y, width, height } }];
    return recognizeText(uri, steps, { width, height }, timeoutMs);
  },

  async close(id) {
    photos.delete(id);
  },
};
