import { textReader } from '@/src/platform/textReader';
import { canAttachParsedReceipt, canAttachReceipt } from '../parser/canAttachReceipt';
import { type ReceiptOcrEngine, type ReceiptScanResult, scanReceiptSession } from './scanReceiptSession';

const PERFORMANCE_DELAY_MS = 1500;
const knownCodes = ['OCR_BUSY', 'OCR_TIMEOUT', 'OCR_CANCELLED', 'OCR_ORIENTATION_UNCERTAIN'];

let isBusy = false;
let lastClose: Promise<unknown> = Promise.resolve();
let warmUp: Promise<void> | null = null;

const textOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure));
const log = (tag: string, details: object) => console.info(`${tag} ${JSON.stringify(details)}`);

/** Gets the recogniser ready while the person still aims the camera. */
export function prepareReceiptOcr(): void {
  if (warmUp) return;
  warmUp = textReader.prepare().catch((failure) => {
    warmUp = null;
    log('TANDRY_OCR_STATUS', { code: 'OCR_PREPARE_FAILED', detail: textOf(failure).slice(0, 120) });
  });
}

/** Reads the receipt in a photo, one photo at a time in the whole app: a second caller is refused with "OCR_BUSY". */
export async function recognizeReceipt(imageUri: string, signal?: AbortSignal): Promise<ReceiptScanResult> {
  if (isBusy) throw new Error('OCR_BUSY');
  isBusy = true;
  try {
    await lastClose;
    const start = Date.now();
    const result = await scanReceiptSession(imageUri, engine, Date.now, signal);
    const totalMs = Date.now() - start;
    // Later, so that judging the reading doesn't hold up the screen that shows it.
    setTimeout(() => logPerformance(result, totalMs), PERFORMANCE_DELAY_MS);
    return result;
  } catch (failure) {
    const code = knownCodes.find((known) => textOf(failure).includes(known)) ?? 'OCR_FAILED';
    log('TANDRY_OCR_STATUS', { code });
    throw failure;
  } finally {
    isBusy = false;
  }
}

const engine: ReceiptOcrEngine = {
  open: (imageUri) => textReader.open(imageUri),
  select: (id, rotation) => textReader.select(id, rotation),
  inspect: (id, budgetMs) => textReader.inspect(id, budgetMs),
  direction: (id, budgetMs) => textReader.direction(id, budgetMs),
  inspectWhole: textReader.inspectWhole,
  crop: (id, { originX, originY, width, height }, budgetMs) =>
    textReader.crop(id, originX, originY, width, height, budgetMs),
  // The result need not wait for this; the next recognition does.
  async close(id) {
    lastClose = textReader.close(id).catch(() => {});
  },
};

function logPerformance({ draft, durationMs, budgetExceeded, stats }: ReceiptScanResult, totalMs: number) {
  log('TANDRY_OCR_PERF', {
    durationMs,
    totalMs,
    budgetExceeded,
    ...stats,
    hasAmount: draft.amount !== null,
    hasMerchant: draft.merchant !== null,
    hasDate: draft.date !== null,
    itemsCount: draft.lineItems.length,
    parsedEligible: canAttachParsedReceipt(draft),
    rawEligible: canAttachReceipt(draft),
  });
}

/**
 * Reads a photo and keeps it, side by side. Resolves once both are done, with what `persist` gives; a photo that
 * could not be kept is the worse failure of the two.
 */
export async function prepareCapture<Kept>(
  recognize: () => Promise<unknown>,
  persist: () => Promise<Kept>,
): Promise<Kept> {
  const start = Date.now();
  const timed = async <T>(phase: string, task: () => Promise<T>): Promise<T> => {
    try {
      return await task();
    } finally {
      log('TANDRY_CAPTURE_PERF', { phase, durationMs: Date.now() - start });
    }
  };
  const [recognized, persisted] = await Promise.allSettled([
    timed('recognize', recognize),
    timed('persist-image', persist),
  ]);
  log('TANDRY_CAPTURE_PERF', { phase: 'capture-total', durationMs: Date.now() - start });
  if (persisted.status === 'rejected') throw persisted.reason;
  if (recognized.status === 'rejected') throw recognized.reason;
  return persisted.value;
}
