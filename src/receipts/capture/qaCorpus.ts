import { appBuild, appVersion } from '@/src/platform/device';
import { sha256, toHex } from '@/src/platform/encryption';
import { readBytes, readText, writeText } from '@/src/platform/files';
import { textReader } from '@/src/platform/textReader';
import { canAttachParsedReceipt, canAttachReceipt } from '../parser/canAttachReceipt';
import { type ReceiptOcrEngine, type ReceiptOcrReading, scanReceiptSession } from './scanReceiptSession';

const qaApplicationId = 'app.tandry.qa';

/** True only in the test version of the app. */
export function qaEnabled(
  isQaBuild: boolean,
  applicationId: string | null,
  documents: string | null,
): boolean {
  const qaAppFolders = [
    `file:///data/user/0/${qaApplicationId}/files`,
    `file:///data/data/${qaApplicationId}/files`,
  ];
  return (
    isQaBuild &&
    applicationId === qaApplicationId &&
    qaAppFolders.includes(documents?.replace(/\/$/, '') ?? '')
  );
}

/** A receipt photo for testing the text recognizer. */
export interface QaCorpusEntry {
  name: string;
  file: string;
  sha256: string;
}

export const corpusPhotoCount = 40;

export function validManifest(value: unknown): value is QaCorpusEntry[] {
  if (!Array.isArray(value) || value.length !== corpusPhotoCount) return false;
  const isCorpusEntry = (entry: Partial<Record<keyof QaCorpusEntry, unknown>> | null) =>
    typeof entry?.name === 'string' &&
    /^\d{2}\.(?:jpg|jpeg|png|webp)$/i.test(String(entry.file)) &&
    /^[a-f0-9]{64}$/.test(String(entry.sha256));
  return value.every(isCorpusEntry) && new Set(value.map(({ file }) => file)).size === corpusPhotoCount;
}

/** Calls `run` for each photo, and passes the result or the error to `report`. */
export async function runCorpus<Entry extends object>(
  entries: Entry[],
  run: (entry: Entry) => Promise<object>,
  report: (result: Entry & { error?: string }) => Promise<void>,
): Promise<void> {
  for (const entry of entries) {
    try {
      await report({ ...entry, ...(await run(entry)) });
    } catch (error) {
      await report({ ...entry, error: getErrorText(error) });
    }
  }
}

const getErrorText = (error: unknown) => (error instanceof Error ? error.message : String(error));

export async function readCorpusManifest(folder: string): Promise<QaCorpusEntry[]> {
  const manifest: unknown = JSON.parse(await readText(`${folder}manifest.json`));
  if (!validManifest(manifest)) throw new Error('Invalid 40-file manifest');
  return manifest;
}

/** Reads a test photo in the same way as a photo from the camera. */
export async function readCorpusPhoto(folder: string, entry: QaCorpusEntry): Promise<object> {
  const uri = `${folder}inputs/${entry.file}`;
  const inputSha256 = toHex(await sha256(await readBytes(uri)));
  if (inputSha256 !== entry.sha256) throw new Error(`SHA256 mismatch: ${inputSha256}`);

  const samples: { operation: string; args: unknown[]; sample: ReceiptOcrReading }[] = [];
  const recordSample = async (operation: string, args: unknown[], reading: Promise<ReceiptOcrReading>) => {
    const sample = await reading;
    samples.push({ operation, args, sample });
    return sample;
  };
  const recordingEngine: ReceiptOcrEngine = {
    open: textReader.open,
    select: textReader.select,
    inspect: (id, budgetMs) => recordSample('inspect', [budgetMs], textReader.inspect(id, budgetMs)),
    direction: (id, budgetMs) => recordSample('direction', [budgetMs], textReader.direction(id, budgetMs)),
    crop: (id, area, budgetMs) => {
      const { originX, originY, width, height } = area;
      return recordSample(
        'crop',
        [area, budgetMs],
        textReader.crop(id, originX, originY, width, height, budgetMs),
      );
    },
    close: textReader.close,
  };
  try {
    const result = await scanReceiptSession(uri, recordingEngine);
    const { draft } = result;
    const [parsedEligible, rawEligible] = [canAttachParsedReceipt(draft), canAttachReceipt(draft)];
    return { inputSha256, samples, result, parsedEligible, rawEligible };
  } catch (error) {
    return { inputSha256, samples, error: getErrorText(error) };
  }
}

export const writeCorpusResult = (folder: string, result: QaCorpusEntry): Promise<void> =>
  writeText(
    `${folder}results/${result.file}.json`,
    JSON.stringify({ ...result, appVersion, buildVersion: appBuild ?? undefined }),
  );
