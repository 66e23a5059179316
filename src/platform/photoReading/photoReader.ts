/*
 * Keeps opened photos in memory under an id and reads their text on request. Opening finds the
 * page, and the first inspection reads it, trying other rotations if the result is doubtful, and
 * stores the best reading. Stored lines stay in the orientation of the page they were read from
 * and are turned to the selected rotation for each answer, so selecting another rotation needs no
 * new reading. Reading a crop or the whole photo leaves the stored lines alone. Photos stay in
 * memory until they are closed.
 */
import { readBytes } from '../files';
import type { ImageSize } from '../images';
import type { BoundingBox, QuarterTurn, RecognizedLine, TextReader } from '../textReader';
import {
  createEnlargedLayout,
  extractPage,
  findPage,
  getWholePhoto,
  rotateLayout,
  rotatePage,
  type ScannedPage,
} from './findPage';
import type { GrayImage } from './grayImage';
import { readCells, readPicture } from './readCells';
import { startRecognizers } from './recognizers';
import { getRotationBetween, rotateBox, rotateLines, rotateSize } from './rotateBoxes';

/** If text recognition is less confident than this, the page may be upside down. */
const MIN_UPRIGHT_CONFIDENCE = 0.88;
/** If text recognition is less confident than this, the page may be rotated by 90 degrees. */
const MIN_ROW_CONFIDENCE = 0.8;
/** Parts of the photo are enlarged by this factor, so that small text can be read. */
const PART_SCALE = 1.5;

interface OpenedPhoto extends ScannedPage {
  picture: ImageBitmap;
  /** The selected rotation of the photo. */
  rotation: QuarterTurn;
  /**
   * Null until the first successful inspection. An empty array means that the page was read but
   * has no text.
   */
  lines: RecognizedLine[] | null;
}

interface RecognizedPage extends ScannedPage {
  lines: RecognizedLine[];
}

const openedPhotos = new Map<string, OpenedPhoto>();
let lastPhotoId = 0;

function getOpenedPhoto(id: string): OpenedPhoto {
  const photo = openedPhotos.get(id);
  if (!photo) throw new Error('This photo is not open.');
  return photo;
}

const getRotatedSize = ({ layout, rotation }: OpenedPhoto): ImageSize =>
  rotateSize(layout, getRotationBetween(layout.uprightRotation, rotation));

export const photoReader: Required<TextReader> = {
  async prepare() {
    await startRecognizers();
  },

  async open(imageUri) {
    const photoFile = new Blob([(await readBytes(imageUri)) as Uint8Array<ArrayBuffer>]);
    const picture = await createImageBitmap(photoFile);
    // Nothing is awaited between raising the counter and using it, so photos opened at the same
    // time get different ids.
    lastPhotoId += 1;
    const id = String(lastPhotoId);
    openedPhotos.set(id, { picture, ...findPage(picture), rotation: 0, lines: null });
    return { id };
  },

  async select(id, rotation) {
    const photo = getOpenedPhoto(id);
    photo.rotation = rotation;
    return getRotatedSize(photo);
  },

  async inspect(id, timeoutMs) {
    const photo = getOpenedPhoto(id);
    const startTime = performance.now();
    const reused = photo.lines !== null;
    // The layout, page and lines are replaced together, because the lines only fit the page they
    // were read from. The selected rotation is kept. If reading fails, `lines` stays null and the
    // next call tries again.
    if (!reused) Object.assign(photo, await readBestRotation(photo, timeoutMs));
    const { layout, rotation, lines } = photo;
    return {
      lines: rotateLines(lines ?? [], layout, getRotationBetween(layout.uprightRotation, rotation)),
      ...getRotatedSize(photo),
      durationMs: Math.round(performance.now() - startTime),
      reused,
    };
  },

  /** Does the same as inspect(), which already finds the direction of the text. */
  direction: (id, timeoutMs) => photoReader.inspect(id, timeoutMs),

  async inspectWhole(id, timeoutMs) {
    const photo = getOpenedPhoto(id);
    const startTime = performance.now();
    const { layout, picture } = getWholePhoto(photo.picture, photo.layout);
    const outputRotation = getRotationBetween(layout.uprightRotation, photo.rotation);
    return {
      lines: rotateLines(await readPicture(picture, timeoutMs), layout, outputRotation),
      ...rotateSize(layout, outputRotation),
      durationMs: Math.round(performance.now() - startTime),
      reused: false,
    };
  },

  async crop(id, left, top, width, height, timeoutMs) {
    const photo = getOpenedPhoto(id);
    const { picture, layout, rotation } = photo;
    const startTime = performance.now();
    const selectedBox = { left, top, right: left + width, bottom: top + height };
    // The caller selects in the rotated picture, so the box is turned back, from the selected
    // rotation to the upright one, before it can be located on the page.
    const partOfPage = rotateBox(
      selectedBox,
      getRotatedSize(photo),
      getRotationBetween(rotation, layout.uprightRotation),
    );
    const enlargedLayout = createEnlargedLayout(layout, partOfPage, PART_SCALE);
    // Recognition measures in enlarged pixels. Dividing by the scale returns to page pixels: 30
    // becomes 20. Lines and their elements hold separate boxes, so both need it.
    const lines = (await readCells(extractPage(picture, enlargedLayout), timeoutMs)).map((line) => ({
      ...scaleBoxDown(line),
      elements: line.elements.map(scaleBoxDown),
    }));
    // The lines are already scaled down, so they must be rotated within the size of the part
    // before enlargement.
    const enlargedPartSize = {
      width: partOfPage.right - partOfPage.left,
      height: partOfPage.bottom - partOfPage.top,
    };
    return {
      lines: rotateLines(lines, enlargedPartSize, getRotationBetween(layout.uprightRotation, rotation)),
      width,
      height,
      durationMs: Math.round(performance.now() - startTime),
      reused: false,
    };
  },

  async close(id) {
    // Closing the bitmap releases its memory. An unknown id is ignored here, while the other
    // methods that look up a photo throw an error.
    openedPhotos.get(id)?.picture.close();
    openedPhotos.delete(id);
  },
};

const scaleBoxDown = <Box extends BoundingBox>(box: Box): Box => ({
  ...box,
  left: box.left / PART_SCALE,
  top: box.top / PART_SCALE,
  right: box.right / PART_SCALE,
  bottom: box.bottom / PART_SCALE,
});

/** Reads the page. If the text is hard to read, other rotations are tried. */
async function readBestRotation(
  { picture, layout, page }: OpenedPhoto,
  timeoutMs: number,
): Promise<RecognizedPage> {
  const startTime = performance.now();
  // All readings share one time limit: if the first takes 600 of 1000 ms, the next gets at most
  // 400. The limit never falls below 0.
  const read = (image: GrayImage) =>
    readCells(image, Math.max(0, timeoutMs - (performance.now() - startTime)));
  const firstReading = { layout, page, lines: await read(page) };
  const firstConfidence = getConfidence(firstReading.lines);
  if (firstConfidence >= MIN_UPRIGHT_CONFIDENCE) return firstReading;

  // A confidence of 0.85 adds only the upside-down page. A confidence of 0.5 adds both sideways
  // pages too.
  const rotatedPages = [rotateBy180(firstReading)];
  if (firstConfidence < MIN_ROW_CONFIDENCE) {
    const sidewaysPage = rotatePage(picture, layout);
    rotatedPages.push(sidewaysPage, rotateBy180(sidewaysPage));
  }
  let bestConfidence = firstConfidence;
  let bestPage: ScannedPage | null = null;
  for (const rotatedPage of rotatedPages) {
    // Only a strip is read for each rotation, which costs less time than the whole page. On a tie,
    // the earlier candidate stays.
    const stripConfidence = getConfidence(await read(getMiddleStrip(rotatedPage.page)));
    if (stripConfidence > bestConfidence) [bestConfidence, bestPage] = [stripConfidence, rotatedPage];
  }
  if (!bestPage) return firstReading;
  const secondReading = { ...bestPage, lines: await read(bestPage.page) };
  // A strip can look better than the page as a whole, so the full second reading must also beat
  // the first one.
  return getConfidence(secondReading.lines) > firstConfidence ? secondReading : firstReading;
}

/**
 * Pixels are stored row by row, so reversing them all turns the picture by 180 degrees.
 * `toReversed` makes a copy, which keeps the first page intact for its own reading.
 */
const rotateBy180 = ({ layout, page }: ScannedPage): ScannedPage => ({
  layout: rotateLayout(rotateLayout(layout)),
  page: { ...page, data: page.data.toReversed() },
});

function getMiddleStrip({ width, height, data }: GrayImage): GrayImage {
  // A page 1000 pixels high gives rows 400 to 599.
  const [from, to] = [Math.floor(height * 0.4), Math.ceil(height * 0.6)];
  return { width, height: to - from, data: data.slice(from * width, to * width) };
}

/** Returns how certain the text recognition is, from 0 to 1. */
function getConfidence(lines: RecognizedLine[]): number {
  const words = lines.flatMap(({ elements }) => elements);
  // Text in the wrong direction can be read as confident single letters, so confidence counts only
  // if at least half of the words are longer than one character.
  if (words.filter(({ text }) => text.length > 1).length < words.length / 2) return 0;
  const confidences = words.map(({ confidence = 0 }) => confidence).sort((a, b) => a - b);
  // This is the median, so a few bad words don't matter. With an even count the upper middle is
  // taken: 0.4 and 0.9 give 0.9. A page without words gives 0.
  return confidences[Math.floor(confidences.length / 2)] ?? 0;
}
