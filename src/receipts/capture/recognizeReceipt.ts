/*
 * Runs one receipt scan at a time on the platform's text reader and reports timing and failures as
 * JSON log lines. A scan passes through `recognizeReceipt`, which hands the `engine` adapter to
 * `scanReceiptSession`. Module variables connect successive scans: a busy flag rejects overlapping
 * calls, and a promise for the previous photo's closing is awaited before the next photo is
 * opened. `prepareCapture` is independent of that state and runs a reading and a storing task side
 * by side.
 */
import { textReader } from '@/src/platform/textReader';
import { canAttachParsedReceipt, canAttachReceipt } from '../parser/canAttachReceipt';
import { type ReceiptOcrEngine, type ReceiptScanResult, scanReceiptSession } from './scanReceiptSession';

const PERFORMANCE_LOG_DELAY_MS = 1500;
/**
 * These codes are searched for inside error messages, so a longer message that contains one of
 * them still matches.
 */
const knownErrorCodes = ['OCR_BUSY', 'OCR_TIMEOUT', 'OCR_CANCELLED', 'OCR_ORIENTATION_UNCERTAIN'];

let isReadingPhoto = false;
/**
 * Set by `engine.close` and awaited by the next scan. It can't reject, because closing errors are
 * swallowed there.
 */
let previousPhotoClosed: Promise<unknown> = Promise.resolve();
let recognizerPreparation: Promise<void> | null = null;

const getErrorText = (error: unknown) => (error instanceof Error ? error.message : String(error));
const logAsJson = (tag: string, details: object) => console.info(`${tag} ${JSON.stringify(details)}`);

/** Loads the text recognizer early, while the user aims the camera. */
export function prepareReceiptOcr(): void {
  // Repeated calls share one preparation. A failure resets the variable to null, so a later call
  // can try again.
  if (recognizerPreparation) return;
  recognizerPreparation = textReader.prepare().catch((error) => {
    recognizerPreparation = null;
    logAsJson('TANDRY_OCR_STATUS', { code: 'OCR_PREPARE_FAILED', detail: getErrorText(error).slice(0, 120) });
  });
}

/** Reads the receipt in a photo. Only one photo can be read at a time. */
export async function recognizeReceipt(imageUri: string, signal?: AbortSignal): Promise<ReceiptScanResult> {
  // This check stays outside the `try`. Otherwise the `finally` of a rejected call would clear the
  // flag while the first photo is still being read.
  if (isReadingPhoto) throw new Error('OCR_BUSY');
  isReadingPhoto = true;
  try {
    await previousPhotoClosed;
    // The clock starts after the wait for the previous photo, so `totalMs` leaves that wait out.
    const startMs = Date.now();
    const result = await scanReceiptSession(imageUri, engine, Date.now, signal);
    const totalMs = Date.now() - startMs;
    // Logs the duration later, so that the result appears on the screen without delay.
    setTimeout(() => logPerformance(result, totalMs), PERFORMANCE_LOG_DELAY_MS);
    return result;
  } catch (error) {
    // An unlisted error such as 'inspect failed' is logged as OCR_FAILED, but the caller still
    // receives the original error.
    const code = knownErrorCodes.find((known) => getErrorText(error).includes(known)) ?? 'OCR_FAILED';
    logAsJson('TANDRY_OCR_STATUS', { code });
    throw error;
  } finally {
    isReadingPhoto = false;
  }
}

/**
 * Adapts the text reader to the session's interface. The area object of `crop` is spread into
 * separate arguments, and `inspectWhole` is passed on as it is, so the session can check whether
 * it exists.
 */
const engine: ReceiptOcrEngine = {
  open: (imageUri) => textReader.open(imageUri),
  select: (id, rotation) => textReader.select(id, rotation),
  inspect: (id, budgetMs) => textReader.inspect(id, budgetMs),
  direction: (id, budgetMs) => textReader.direction(id, budgetMs),
  inspectWhole: textReader.inspectWhole,
  crop: (id, { originX, originY, width, height }, budgetMs) =>
    textReader.crop(id, originX, originY, width, height, budgetMs),
  // Closes the photo in the background, so that the user sees the result earlier.
  async close(id) {
    // The promise is stored, not awaited, so the session's own `await engine.close(id)` finishes
    // at once.
    previousPhotoClosed = textReader.close(id).catch(() => {});
  },
};

/**
 * Logs whether the amount, merchant and date were found, not their values.
 */
function logPerformance({ draft, durationMs, budgetExceeded, stats }: ReceiptScanResult, totalMs: number) {
  logAsJson('TANDRY_OCR_PERF', {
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

/** Reads and stores a photo at the same time, and returns the stored photo. */
export async function prepareCapture<StoredPhoto>(
  recognize: () => Promise<unknown>,
  persist: () => Promise<StoredPhoto>,
): Promise<StoredPhoto> {
  const startMs = Date.now();
  const logDuration = async <T>(phase: string, task: () => Promise<T>): Promise<T> => {
    try {
      // The `await` is needed here: without it, `finally` would log the duration before the task
      // had finished.
      return await task();
    } finally {
      logAsJson('TANDRY_CAPTURE_PERF', { phase, durationMs: Date.now() - startMs });
    }
  };
  // `allSettled` waits for both tasks even if one fails, so storing isn't abandoned when reading
  // throws.
  const [recognized, persisted] = await Promise.allSettled([
    logDuration('recognize', recognize),
    logDuration('persist-image', persist),
  ]);
  logAsJson('TANDRY_CAPTURE_PERF', { phase: 'capture-total', durationMs: Date.now() - startMs });
  // A storage error takes precedence if both tasks failed. A reading error is thrown as well, even
  // though the photo has been stored by then.
  if (persisted.status === 'rejected') throw persisted.reason;
  if (recognized.status === 'rejected') throw recognized.reason;
  return persisted.value;
}
