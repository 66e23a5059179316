import TextRecognition, { type TextElement, type TextLine } from '@react-native-ml-kit/text-recognition';
import { randomUuid } from './encryption';
import { deleteFile } from './files';
import { editImage, getImageSize, type ImageSize, type ImageStep } from './images';
import { withPhotoLock } from './photoLock';

export type QuarterTurn = 0 | 90 | 180 | 270;

export interface ReadBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface ReadWord extends ReadBox {
  text: string;
  /** 0 to 1, where the recogniser tells. */
  confidence?: number;
}

export interface ReadLine extends ReadWord {
  /** In which direction the text runs, in degrees: 0 to the right, 90 downwards. */
  angle: number;
  elements: ReadWord[];
}

export interface PhotoReading {
  lines: ReadLine[];
  width: number;
  height: number;
  durationMs: number;
  /** The photo had been read before, and this is the same reading. */
  reused: boolean;
}

/** Reads text in photos, on the device. `budgetMs` is how long a reading may take: after that it fails with "OCR_TIMEOUT". */
export interface TextReader {
  /** Loads what the first reading needs. */
  prepare(): Promise<void>;
  /** Any address that the camera or the picker gives. Close what was opened: it holds a large picture. */
  open(imageUri: string): Promise<{ id: string }>;
  /** Turns the photo clockwise, counted from how it was taken; every place is told in pixels of the turned photo. */
  select(id: string, rotation: QuarterTurn): Promise<ImageSize>;
  inspect(id: string, budgetMs: number): Promise<PhotoReading>;
  /** Looks harder for the way the text runs than `inspect` does. */
  direction(id: string, budgetMs: number): Promise<PhotoReading>;
  /** Reads the photo from edge to edge. Only a reader whose `inspect` looks for the paper first has this. */
  inspectWhole?(id: string, budgetMs: number): Promise<PhotoReading>;
  /** Reads a part of the photo; places count from its corner. */
  crop(
    id: string,
    originX: number,
    originY: number,
    width: number,
    height: number,
    budgetMs: number,
  ): Promise<PhotoReading>;
  close(id: string): Promise<void>;
}

interface OpenPhoto extends ImageSize {
  uri: string;
  rotation: QuarterTurn;
}

const photos = new Map<string, OpenPhoto>();

function photoOf(id: string): OpenPhoto {
  const photo = photos.get(id);
  if (!photo) throw new Error('This photo is not open.');
  return photo;
}

const sizeOf = ({ width, height, rotation }: OpenPhoto): ImageSize =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };

/** The recogniser takes files only: a photo that must be turned or cut first becomes one of its own for the time. */
async function read(
  uri: string,
  steps: ImageStep[],
  size: ImageSize,
  budgetMs: number,
): Promise<PhotoReading> {
  const start = Date.now();
  // Waiting for another photo takes nothing from the time, and a reading without end holds up none for longer.
  const recognize = (uri: string) => withPhotoLock(() => within(budgetMs, TextRecognition.recognize(uri)));
  const recognition = async () => {
    if (steps.length === 0) return recognize(uri);
    const copy = await editImage(uri, steps);
    try {
      return await recognize(copy.uri);
    } finally {
      await deleteFile(copy.uri);
    }
  };
  const { blocks } = await recognition();
  return {
    lines: blocks.flatMap((block) => block.lines).flatMap(readLine),
    ...size,
    durationMs: Date.now() - start,
    reused: false,
  };
}

function within<T>(budgetMs: number, reading: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('OCR_TIMEOUT')), budgetMs);
  });
  return Promise.race([reading, tooLate]).finally(() => clearTimeout(timer));
}

const turnBy = (rotation: number): ImageStep[] => (rotation % 360 === 0 ? [] : [{ rotate: rotation % 360 }]);

const readLine = (line: TextLine): ReadLine[] =>
  readWord(line).map((word) => ({
    ...word,
    angle: angleOf(line),
    elements: line.elements.flatMap(readWord),
  }));

function readWord({ text, frame }: TextLine | TextElement): ReadWord[] {
  if (!frame) return [];
  const { left, top, width, height } = frame;
  return [{ text, left, top, right: left + width, bottom: top + height }];
}

/** The corners go around the text, from where it begins. */
function angleOf({ cornerPoints }: TextLine): number {
  if (!cornerPoints) return 0;
  const [start, end] = cornerPoints;
  return (Math.atan2(end.y - start.y, end.x - start.x) * 180) / Math.PI;
}

export const textReader: TextReader = {
  // The recogniser loads its model with the first photo, in some milliseconds.
  async prepare() {},

  async open(imageUri) {
    const id = randomUuid();
    photos.set(id, { uri: imageUri, ...(await getImageSize(imageUri)), rotation: 0 });
    return { id };
  },

  async select(id, rotation) {
    const photo = photoOf(id);
    photo.rotation = rotation;
    return sizeOf(photo);
  },

  async inspect(id, budgetMs) {
    const photo = photoOf(id);
    return read(photo.uri, turnBy(photo.rotation), sizeOf(photo), budgetMs);
  },

  /** Turned by a quarter, text that runs up or down the photo is easier to find. */
  async direction(id, budgetMs) {
    const photo = photoOf(id);
    const reading = await read(photo.uri, turnBy(photo.rotation + 90), sizeOf(photo), budgetMs);
    return { ...reading, lines: reading.lines.map((line) => ({ ...line, angle: line.angle - 90 })) };
  },

  async crop(id, x, y, width, height, budgetMs) {
    const { uri, rotation } = photoOf(id);
    const steps = [...turnBy(rotation), { crop: { x, y, width, height } }];
    return read(uri, steps, { width, height }, budgetMs);
  },

  async close(id) {
    photos.delete(id);
  },
};
