import { appBuild, appVersion } from '@/src/platform/device';
import { sha256, toHex } from '@/src/platform/encryption';
import { readBytes, readText, writeText } from '@/src/platform/files';
import { textReader } from '@/src/platform/textReader';
import { canAttachParsedReceipt, canAttachReceipt } from '../parser/canAttachReceipt';
import { type ReceiptOcrEngine, type ReceiptOcrReading, scanReceiptSession } from './scanReceiptSession';

const qaPackage = 'app.tandry.qa';

/** Only a build made for it, installed under a name of its own, reads the corpus: it shares no files with the real app. */
export function qaEnabled(flag: boolean, application: string | null, documents: string | null): boolean {
  const privateFolders = [`file:///data/user/0/${qaPackage}/files`, `file:///data/data/${qaPackage}/files`];
  return flag && application === qaPackage && privateFolders.includes(documents?.replace(/\/$/, '') ?? '');
}

/** One receipt photo of the corpus. */
export interface QaCorpusEntry {
  name: string;
  file: string;
  sha256: string;
}

export const corpusSize = 40;

export function validManifest(value: unknown): value is QaCorpusEntry[] {
  if (!Array.isArray(value) || value.length !== corpusSize) return false;
  const isEntry = (entry: Partial<Record<keyof QaCorpusEntry, unknown>> | null) =>
    typeof entry?.name === 'string' &&
    /^\d{2}\.(?:jpg|jpeg|png|webp)$/i.test(String(entry.file)) &&
    /^[a-f0-9]{64}$/.test(String(entry.sha256));
  return value.every(isEntry) && new Set(value.map(({ file }) => file)).size === corpusSize;
}

/** Goes through the corpus; an entry that fails is reported as such and holds up nobody. */
export async function runCorpus<Entry extends object>(
  entries: Entry[],
  run: (entry: Entry) => Promise<object>,
  report: (result: Entry & { error?: string }) => Promise<void>,
): Promise<void> {
  for (const entry of entries) {
    try {
      await report({ ...entry, ...(await run(entry)) });
    } catch (error) {
      await report({ ...entry, error: textOf(error) });
    }
  }
}

const textOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

export async function readManifest(folder: string): Promise<QaCorpusEntry[]> {
  const manifest: unknown = JSON.parse(await readText(`${folder}manifest.json`));
  if (!validManifest(manifest)) throw new Error('Invalid 40-file manifest');
  return manifest;
}

/** Reads one photo as the capture screen does, and keeps every answer of the recogniser. */
export async function readCorpusPhoto(folder: string, entry: QaCorpusEntry): Promise<object> {
  const uri = `${folder}inputs/${entry.file}`;
  const inputSha256 = toHex(await sha256(await readBytes(uri)));
  if (inputSha256 !== entry.sha256) throw new Error(`SHA256 mismatch: ${inputSha256}`);

  const samples: { operation: string; args: unknown[]; sample: ReceiptOcrReading }[] = [];
  const kept = async (operation: string, args: unknown[], reading: Promise<ReceiptOcrReading>) => {
    const sample = await reading;
    samples.push({ operation, args, sample });
    return sample;
  };
  const engine: ReceiptOcrEngine = {
    open: textReader.open,
    select: textReader.select,
    inspect: (id, budgetMs) => kept('inspect', [budgetMs], textReader.inspect(id, budgetMs)),
    direction: (id, budgetMs) => kept('direction', [budgetMs], textReader.direction(id, budgetMs)),
    crop: (id, part, budgetMs) => {
      const { originX, originY, width, height } = part;
      return kept('crop', [part, budgetMs], textReader.crop(id, originX, originY, width, height, budgetMs));
    },
    close: textReader.close,
  };
  try {
    const result = await scanReceiptSession(uri, engine);
    const { draft } = result;
    const [parsedEligible, rawEligible] = [canAttachParsedReceipt(draft), canAttachReceipt(draft)];
    return { inputSha256, samples, result, parsedEligible, rawEligible };
  } catch (error) {
    return { inputSha256, samples, error: textOf(error) };
  }
}

export const writeCorpusResult = (folder: string, result: QaCorpusEntry): Promise<void> =>
  writeText(
    `${folder}results/${result.file}.json`,
    JSON.stringify({ ...result, appVersion, buildVersion: appBuild ?? undefined }),
  );
