import { readBytes } from '../files';
import type { ImageSize } from '../images';
import type { QuarterTurn, ReadBox, ReadLine, TextReader } from '../textReader';
import {
  closeUp,
  type FlatPage,
  findPage,
  layFlat,
  quarterTurned,
  quarterTurnedPage,
  wholePhoto,
} from './findPage';
import type { Grey } from './grayImage';
import { readCells, readPicture } from './readCells';
import { startRecognisers } from './recognizers';
import { turnBetween, turnBox, turnLines, turnSize } from './rotateBoxes';

/** Rows that are read with less may stand on their heads. */
const SURE = 0.88;
/** Rows that are read with less are rather columns. */
const LITTLE = 0.8;
/** How much larger a part is read than the whole was. */
const CLOSER = 1.5;

interface OpenPhoto extends FlatPage {
  picture: ImageBitmap;
  /** How the caller wants to see the photo: places are told accordingly. */
  rotation: QuarterTurn;
  lines: ReadLine[] | null;
}

interface ReadPage extends FlatPage {
  lines: ReadLine[];
}

const photos = new Map<string, OpenPhoto>();
let opened = 0;

function photoOf(id: string): OpenPhoto {
  const photo = photos.get(id);
  if (!photo) throw new Error('This photo is not open.');
  return photo;
}

const seenSize = ({ layout, rotation }: OpenPhoto): ImageSize =>
  turnSize(layout, turnBetween(layout.upright, rotation));

export const photoReader: Required<TextReader> = {
  async prepare() {
    await startRecognisers();
  },

  async open(imageUri) {
    const file = new Blob([(await readBytes(imageUri)) as Uint8Array<ArrayBuffer>]);
    const picture = await createImageBitmap(file);
    opened += 1;
    const id = String(opened);
    photos.set(id, { picture, ...findPage(picture), rotation: 0, lines: null });
    return { id };
  },

  async select(id, rotation) {
    const photo = photoOf(id);
    photo.rotation = rotation;
    return seenSize(photo);
  },

  async inspect(id, budgetMs) {
    const photo = photoOf(id);
    const start = performance.now();
    const reused = photo.lines !== null;
    if (!reused) Object.assign(photo, await readUpright(photo, budgetMs));
    const { layout, rotation, lines } = photo;
    return {
      lines: turnLines(lines ?? [], layout, turnBetween(layout.upright, rotation)),
      ...seenSize(photo),
      durationMs: Math.round(performance.now() - start),
      reused,
    };
  },

  /** The first reading has tried every way already. */
  direction: (id, budgetMs) => photoReader.inspect(id, budgetMs),

  async inspectWhole(id, budgetMs) {
    const photo = photoOf(id);
    const start = performance.now();
    const { layout, picture } = wholePhoto(photo.picture, photo.layout);
    const turn = turnBetween(layout.upright, photo.rotation);
    return {
      lines: turnLines(await readPicture(picture, budgetMs), layout, turn),
      ...turnSize(layout, turn),
      durationMs: Math.round(performance.now() - start),
      reused: false,
    };
  },

  async crop(id, left, top, width, height, budgetMs) {
    const photo = photoOf(id);
    const { picture, layout, rotation } = photo;
    const start = performance.now();
    const seen = { left, top, right: left + width, bottom: top + height };
    const part = turnBox(seen, seenSize(photo), turnBetween(rotation, layout.upright));
    const close = closeUp(layout, part, CLOSER);
    const lines = (await readCells(layFlat(picture, close), budgetMs)).map((line) => ({
      ...shrunk(line),
      elements: line.elements.map(shrunk),
    }));
    const size = { width: part.right - part.left, height: part.bottom - part.top };
    return {
      lines: turnLines(lines, size, turnBetween(layout.upright, rotation)),
      width,
      height,
      durationMs: Math.round(performance.now() - start),
      reused: false,
    };
  },

  async close(id) {
    photos.get(id)?.picture.close();
    photos.delete(id);
  },
};

const shrunk = <Box extends ReadBox>(box: Box): Box => ({
  ...box,
  left: box.left / CLOSER,
  top: box.top / CLOSER,
  right: box.right / CLOSER,
  bottom: box.bottom / CLOSER,
});

/** Reads the page, and if its words make little sense, also the way up in which a strip of it makes more. */
async function readUpright({ picture, layout, page }: OpenPhoto, budgetMs: number): Promise<ReadPage> {
  const start = performance.now();
  const read = (print: Grey) => readCells(print, Math.max(0, budgetMs - (performance.now() - start)));
  const first = { layout, page, lines: await read(page) };
  const sense = senseOf(first.lines);
  if (sense >= SURE) return first;

  const others = [upsideDown(first)];
  if (sense < LITTLE) {
    const sideways = quarterTurnedPage(picture, layout);
    others.push(sideways, upsideDown(sideways));
  }
  let most = sense;
  let better: FlatPage | null = null;
  for (const other of others) {
    const senseOfStrip = senseOf(await read(middleOf(other.page)));
    if (senseOfStrip > most) [most, better] = [senseOfStrip, other];
  }
  if (!better) return first;
  const second = { ...better, lines: await read(better.page) };
  return senseOf(second.lines) > sense ? second : first;
}

const upsideDown = ({ layout, page }: FlatPage): FlatPage => ({
  layout: quarterTurned(quarterTurned(layout)),
  page: { ...page, data: page.data.toReversed() },
});

function middleOf({ width, height, data }: Grey): Grey {
  const [from, to] = [Math.floor(height * 0.4), Math.ceil(height * 0.6)];
  return { width, height: to - from, data: data.slice(from * width, to * width) };
}

/** The middle confidence of its words. Letters that stand in columns are read one by one, and say nothing. */
function senseOf(lines: ReadLine[]): number {
  const words = lines.flatMap(({ elements }) => elements);
  if (words.filter(({ text }) => text.length > 1).length < words.length / 2) return 0;
  const known = words.map(({ confidence = 0 }) => confidence).sort((a, b) => a - b);
  return known[Math.floor(known.length / 2)] ?? 0;
}
