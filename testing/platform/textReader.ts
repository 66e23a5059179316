import type { ImageSize } from '@/src/platform/images';
import type { ReadLine, TextReader } from '@/src/platform/textReader';

/** What stands in the photos of a test, by their address: upright text, or the failure of reading it. */
export const printedPhotos = new Map<string, (ImageSize & { lines: ReadLine[] }) | Error>();

function printed(id: string): ImageSize & { lines: ReadLine[] } {
  const photo = printedPhotos.get(id) ?? new Error(`No photo at ${id}.`);
  if (photo instanceof Error) throw photo;
  return photo;
}

const reading = (id: string) => ({ ...printed(id), durationMs: 1, reused: false });

export const textReader: TextReader = {
  async prepare() {},
  open: async (imageUri) => ({ id: imageUri }),
  async select(id, rotation) {
    const { width, height } = printed(id);
    return rotation % 180 === 0 ? { width, height } : { width: height, height: width };
  },
  inspect: async (id) => reading(id),
  direction: async (id) => reading(id),
  async crop(id, x, y, width, height) {
    const lines = printed(id).lines.filter(
      ({ left, top, right, bottom }) => left >= x && top >= y && right <= x + width && bottom <= y + height,
    );
    const moved = <Box extends ReadLine | ReadLine['elements'][number]>(box: Box): Box => ({
      ...box,
      left: box.left - x,
      top: box.top - y,
      right: box.right - x,
      bottom: box.bottom - y,
    });
    const seen = lines.map((line) => ({ ...moved(line), elements: line.elements.map(moved) }));
    return { lines: seen, width, height, durationMs: 1, reused: false };
  },
  async close() {},
};
