import type { ImageSize } from '@/src/platform/images';
import type { RecognizedLine, TextReader } from '@/src/platform/textReader';

/** The text lines in each photo, by URI. An Error means that the photo can't be read. */
export const photoTexts = new Map<string, (ImageSize & { lines: RecognizedLine[] }) | Error>();

function getPhotoText(id: string): ImageSize & { lines: RecognizedLine[] } {
  const photoText = photoTexts.get(id) ?? new Error(`No photo at ${id}.`);
  if (photoText instanceof Error) throw photoText;
  return photoText;
}

const readPhoto = (id: string) => ({ ...getPhotoText(id), durationMs: 1, reused: false });

export const textReader: TextReader = {
  async prepare() {},
  open: async (imageUri) => ({ id: imageUri }),
  async select(id, rotation) {
    const { width, height } = getPhotoText(id);
    return rotation % 180 === 0 ? { width, height } : { width: height, height: width };
  },
  inspect: async (id) => readPhoto(id),
  direction: async (id) => readPhoto(id),
  async crop(id, x, y, width, height) {
    const lines = getPhotoText(id).lines.filter(
      ({ left, top, right, bottom }) => left >= x && top >= y && right <= x + width && bottom <= y + height,
    );
    const moveBox = <Box extends RecognizedLine | RecognizedLine['elements'][number]>(box: Box): Box => ({
      ...box,
      left: box.left - x,
      top: box.top - y,
      right: box.right - x,
      bottom: box.bottom - y,
    });
    const visibleLines = lines.map((line) => ({ ...moveBox(line), elements: line.elements.map(moveBox) }));
    return { lines: visibleLines, width, height, durationMs: 1, reused: false };
  },
  async close() {},
};
