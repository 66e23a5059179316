/*
 * Turns a photo into a receipt draft by reading it several times, each time only if the result so
 * far leaves a doubt. `readUprightImage` supplies the first reading, and `readImage` then tries
 * the totals area, the whole photo, a check of total and date, and the item table, in that order.
 * The helpers inside `scanReceiptSession` share the photo id, the statistics, the clock and the
 * cancel signal. Later readings may fail without harm, because `tryReading` turns their errors
 * into null. When time runs out, the best draft so far is returned and marked for review.
 */
import { canAttachParsedReceipt } from '../parser/canAttachReceipt';
import { receiptVatSummaryRows } from '../parser/layout/vatSummary';
import { addUnlabeledTotal, parseLabeledReceipt } from '../parser/parseReceipt';
import type { ReceiptDraft, ReceiptOcrLine } from '../parser/receiptTypes';
import {
  hasPlausibleTotal,
  isTotalConfirmedByItems,
  mergeReadings,
  READINGS_DIFFER_MESSAGE,
} from './mergeReadings';
import {
  containsAmount,
  getLinesOutsideArea,
  getMatchingLineAreas,
  offsetReceiptCropLines,
  type ReceiptCropRect,
  receiptSummaryCrop,
  receiptTableCrop,
} from './receiptCrops';
import { inferReceiptRotation, orientReceiptLines, type Rotation } from './textRotation';

/**
 * Covers the whole scan, including opening. It is checked between steps, and the recognizer calls
 * receive the time left, so a call that ignores its budget can exceed it.
 */
export const RECEIPT_SCAN_BUDGET_MS = 20_000;

/** A date with a lower confidence is read again. */
const MIN_DATE_CONFIDENCE = 0.7;

const UNCERTAIN_ROTATION_MESSAGE =
  'Không xác định chắc hướng ảnh. Hãy kiểm tra các trường trước khi tiếp tục.';
const OUT_OF_TIME_MESSAGE = 'Đã hết thời gian đọc chi tiết. Hãy kiểm tra kết quả hoặc chụp lại ảnh rõ hơn.';

export interface ReceiptOcrReading {
  lines: ReceiptOcrLine[];
  /** How long the text recognizer took. */
  durationMs?: number;
  /** True if the result comes from the cache of the text recognizer. */
  reused?: boolean;
}

/** A text recognizer. `budgetMs` is the maximum duration of a call. */
export interface ReceiptOcrEngine {
  open(imageUri: string): Promise<{ id: string }>;
  /** Rotates the original image clockwise. */
  select(id: string, rotation: Rotation): Promise<{ width: number; height: number }>;
  inspect(id: string, budgetMs: number): Promise<ReceiptOcrReading>;
  /** Finds the direction of the text. */
  direction(id: string, budgetMs: number): Promise<ReceiptOcrReading>;
  /** Reads the complete photo instead of a cropped photo. */
  inspectWhole?(id: string, budgetMs: number): Promise<ReceiptOcrReading>;
  /** Reads one area of the image. */
  crop(id: string, area: ReceiptCropRect, budgetMs: number): Promise<ReceiptOcrReading>;
  close(id: string): Promise<unknown>;
}

type Phase = 'open' | 'select' | 'inspect' | 'direction' | 'parse' | 'verify' | 'tableRegion';

/**
 * The read counters count attempts: they go up before the call, so failed readings are included.
 * `fullReads` covers both `inspect` and `inspectWhole`.
 */
export interface ReceiptScanStats {
  inspections: number;
  previews: number;
  fullReads: number;
  cropReads: number;
  summaryReads: number;
  /**
   * The sum of the durations that the recognizer reports. A reading without a duration adds 0.
   */
  nativeMs: number;
  nativeCacheHits: number;
  phases: Partial<Record<Phase, number>>;
}

export interface ReceiptScanResult {
  draft: ReceiptDraft;
  durationMs: number;
  budgetExceeded: boolean;
  stats: ReceiptScanStats;
}

/** Reads a receipt photo within a time limit. */
export async function scanReceiptSession(
  imageUri: string,
  engine: ReceiptOcrEngine,
  now: () => number = Date.now,
  signal?: AbortSignal,
): Promise<ReceiptScanResult> {
  const stats: ReceiptScanStats = {
    inspections: 0,
    previews: 0,
    fullReads: 0,
    cropReads: 0,
    summaryReads: 0,
    nativeMs: 0,
    nativeCacheHits: 0,
    phases: {},
  };
  const throwIfCanceled = () => {
    if (signal?.aborted) throw new Error('OCR_CANCELLED');
  };
  throwIfCanceled();
  const startMs = now();
  // Stops at 0: if the scan started at 1000, the result at 22000 is 0, not -1000. The checks for
  // `=== 0` depend on this.
  const getTimeLeftMs = () => Math.max(0, startMs + RECEIPT_SCAN_BUDGET_MS - now());
  // Adds up repeated phases, so two `inspect` calls of 1000 ms give 2000. A step that throws adds
  // nothing.
  const measurePhase = async <T>(phase: Phase, step: () => T | Promise<T>): Promise<T> => {
    const phaseStartMs = now();
    const result = await step();
    stats.phases[phase] = (stats.phases[phase] ?? 0) + now() - phaseStartMs;
    return result;
  };
  // Also checks for cancellation, so a cancelled scan stops after the current reading instead of
  // starting the next one.
  const recordDuration = (reading: ReceiptOcrReading) => {
    stats.nativeMs += reading.durationMs ?? 0;
    throwIfCanceled();
    return reading;
  };

  // Stays outside the `try`: if opening fails, there is no id to close.
  const { id } = await measurePhase('open', () => engine.open(imageUri));
  try {
    throwIfCanceled();
    // Nothing has been read yet, so there is no partial draft to return.
    if (getTimeLeftMs() === 0) throw new Error('OCR_TIMEOUT');
    const { draft: labeledDraft, budgetExceeded } = await readImage();
    // Must come last. If an unlabeled total were filled in earlier, the amount would no longer be
    // null and the readings that look for a labeled total would be skipped.
    const draft = addUnlabeledTotal(labeledDraft);
    return {
      draft: budgetExceeded ? markForReview(draft, OUT_OF_TIME_MESSAGE) : draft,
      durationMs: now() - startMs,
      budgetExceeded,
      stats,
    };
  } finally {
    // Runs after success, error and cancellation alike, so an opened photo doesn't stay open.
    await engine.close(id);
  }

  async function readImage(): Promise<{ draft: ReceiptDraft; budgetExceeded: boolean }> {
    const { size, reading, rotation, remainingRotation, isOutOfTime } = await readUprightImage();
    let photoLines = orientReceiptLines(reading.lines, size.width, size.height, 0);
    const firstDraft = await measurePhase('parse', () => parseLabeledReceipt(photoLines));
    // Without text there are no lines to locate an area or judge the rotation, so the whole photo
    // is the only other source.
    if (firstDraft.rawText === '') {
      const draft = isOutOfTime ? firstDraft : await mergeWithWholePhoto(firstDraft);
      return { draft, budgetExceeded: isOutOfTime || getTimeLeftMs() === 0 };
    }

    // If no direction was found, a complete invoice serves as proof that the image is upright.
    // Otherwise the rotation is uncertain if text is still turned after rotating, for example 90
    // again, or if time ran out before the rotated image was read.
    const isRotationUncertain =
      rotation === null
        ? !(await measurePhase('verify', () => isReadableInvoice(firstDraft, reading.lines)))
        : remainingRotation !== null && remainingRotation !== 0;
    // The helpers below read this variable when they are called, so a draft that is parsed again
    // keeps the current warning.
    let warning = isRotationUncertain ? UNCERTAIN_ROTATION_MESSAGE : null;
    const addWarning = (draft: ReceiptDraft) => (warning ? markForReview(draft, warning) : draft);
    const parseWithWarning = (lines: ReceiptOcrLine[]) => addWarning(parseLabeledReceipt(lines));
    let draft = addWarning(firstDraft);
    if (isOutOfTime || getTimeLeftMs() === 0) return { draft, budgetExceeded: true };

    const totalsArea = draft.amount === null ? receiptSummaryCrop(photoLines, size.width, size.height) : null;
    if (totalsArea) {
      const croppedLines = await readArea('summaryReads', totalsArea);
      if (croppedLines) {
        // Old lines inside the area are dropped before the new ones are added. Otherwise the same
        // text would appear twice.
        const lines = [...getLinesOutsideArea(photoLines, totalsArea), ...croppedLines];
        const mergedLines = orientReceiptLines(lines, size.width, size.height, 0);
        const draftWithCroppedLines = parseWithWarning(mergedLines);
        // Replaces lines and draft together, so that later crops are chosen from the lines that
        // produced the draft. A crop without a total changes neither.
        if (draftWithCroppedLines.amount !== null) [photoLines, draft] = [mergedLines, draftWithCroppedLines];
      }
    }
    if (getTimeLeftMs() === 0) return { draft, budgetExceeded: true };
    if (!hasPlausibleTotal(draft)) {
      const mergedDraft = await mergeWithWholePhoto(draft);
      // The same object comes back if the whole photo couldn't be read. After a merge the scan
      // ends here, because `photoLines` doesn't contain the lines of the whole photo.
      if (mergedDraft !== draft) {
        draft = addWarning(mergedDraft);
        return { draft, budgetExceeded: getTimeLeftMs() === 0 };
      }
      if (getTimeLeftMs() === 0) return { draft, budgetExceeded: true };
    }

    // A draft that is already marked skips this check, since the user has to look at it anyway.
    if (engine.inspectWhole && !draft.needsReview && !(await areTotalAndDateConfirmed(draft, photoLines))) {
      warning = READINGS_DIFFER_MESSAGE;
      draft = addWarning(draft);
    }
    if (isTotalConfirmedByItems(draft)) return { draft, budgetExceeded: false };
    const tableArea = await measurePhase('tableRegion', () => receiptTableCrop(photoLines));
    if (!tableArea) return { draft, budgetExceeded: false };
    throwIfCanceled();
    if (getTimeLeftMs() === 0) return { draft, budgetExceeded: true };
    // Uses the full width of the image and cuts the height at its lower edge: with an image height
    // of 2000, an area that starts at 1700 and is 500 high becomes 300 high.
    const fullWidthTableArea = {
      originX: 0,
      originY: tableArea.originY,
      width: size.width,
      height: Math.min(tableArea.height, size.height - tableArea.originY),
    };
    // The height is zero or negative if the table starts at or below the lower edge.
    if (fullWidthTableArea.height > 0 && fullWidthTableArea.width > 0) {
      const croppedLines = await readArea('cropReads', fullWidthTableArea);
      if (croppedLines) {
        const draftWithCroppedLines = parseWithWarning([
          ...getLinesOutsideArea(photoLines, fullWidthTableArea),
          ...croppedLines,
        ]);
        // The table crop may add items, but it must not change the total. An equal number of items
        // keeps the earlier draft.
        if (
          draftWithCroppedLines.amount === draft.amount &&
          draftWithCroppedLines.lineItems.length > draft.lineItems.length
        )
          draft = draftWithCroppedLines;
      }
    }
    return { draft, budgetExceeded: getTimeLeftMs() === 0 };
  }

  /** Reads the whole image. If its text isn't upright, the image is rotated and read again. */
  async function readUprightImage() {
    stats.fullReads += 1;
    // Both calls start together, `select` first. Their phase times overlap, so the phases can add
    // up to more than the real duration. An error in either one ends the scan.
    let [size, reading] = await Promise.all([
      measurePhase('select', () => engine.select(id, 0)),
      measurePhase('inspect', () => engine.inspect(id, getTimeLeftMs())),
    ]);
    recordDuration(reading);
    if (reading.reused) stats.nativeCacheHits += 1;

    // Null means that no direction was found, while 0 means upright. Only null leads to the
    // separate direction reading.
    let rotation = inferReceiptRotation(reading.lines);
    if (rotation === null && getTimeLeftMs() > 0) {
      stats.inspections += 1;
      rotation = inferReceiptRotation(
        recordDuration(await measurePhase('direction', () => engine.direction(id, getTimeLeftMs()))).lines,
      );
    }
    const result = { size, reading, rotation, remainingRotation: rotation, isOutOfTime: false };
    // Covers both 0 and null: there is nothing to rotate, or no known angle to rotate by.
    if (!rotation) return result;

    // TypeScript doesn't keep the null check of a `let` variable inside a callback, so the value
    // is copied to a constant.
    const clockwiseRotation = rotation;
    // `remainingRotation` still holds the uncorrected angle here, so `readImage` marks the draft
    // as uncertain.
    if (getTimeLeftMs() === 0) return { ...result, isOutOfTime: true };
    size = await measurePhase('select', () => engine.select(id, clockwiseRotation));
    throwIfCanceled();
    if (getTimeLeftMs() === 0) return { ...result, size, isOutOfTime: true };
    stats.fullReads += 1;
    reading = recordDuration(await measurePhase('inspect', () => engine.inspect(id, getTimeLeftMs())));
    return { ...result, size, reading, remainingRotation: inferReceiptRotation(reading.lines) };
  }

  /** Reads the complete photo, because the total may be missing in the cropped photo. */
  async function mergeWithWholePhoto(firstReading: ReceiptDraft): Promise<ReceiptDraft> {
    const { inspectWhole } = engine;
    const lines = inspectWhole && (await tryReading('fullReads', () => inspectWhole(id, getTimeLeftMs())));
    return lines
      ? mergeReadings(firstReading, parseLabeledReceipt(orientReceiptLines(lines, 0, 0, 0)))
      : firstReading;
  }

  /** Reads the total and an uncertain date a second time. Returns false if the results differ. */
  async function areTotalAndDateConfirmed(
    draft: ReceiptDraft,
    photoLines: ReceiptOcrLine[],
  ): Promise<boolean> {
    const { amount, date, dateConfidence, lineItems } = draft;
    // Items that add up to the total already confirm it, which saves a crop. Without items the sum
    // is 0, so a total of 186.000 is read again.
    const isSumOfItems = lineItems.reduce((sum, { total }) => sum + total, 0) === amount;
    if (
      amount !== null &&
      !isSumOfItems &&
      !(await isConfirmedBySecondReading(photoLines, (line) => containsAmount(line, amount)))
    )
      return false;
    // A missing confidence counts as 0, so such a date is read again. Without a date there is
    // nothing to confirm.
    if (date === null || (dateConfidence ?? 0) >= MIN_DATE_CONFIDENCE) return true;
    return isConfirmedBySecondReading(photoLines, (line) => parseLabeledReceipt([line]).date === date);
  }

  /** Reads a line of the receipt a second time. Returns true if it shows the same value again. */
  async function isConfirmedBySecondReading(
    photoLines: ReceiptOcrLine[],
    isMatch: (line: ReceiptOcrLine) => boolean,
  ) {
    // Uses the first matching area only. A value that can't be located, or a crop that fails,
    // counts as not confirmed.
    const [area] = getMatchingLineAreas(photoLines, isMatch);
    return area !== undefined && ((await readArea('summaryReads', area))?.some(isMatch) ?? false);
  }

  async function readArea(counter: 'summaryReads' | 'cropReads', area: ReceiptCropRect) {
    // The recognizer returns positions relative to the crop. They are moved back by its origin, so
    // that they can be merged with the lines of the photo.
    const lines = await tryReading(counter, () => engine.crop(id, area, getTimeLeftMs()));
    return lines && offsetReceiptCropLines(lines, area.originX, area.originY);
  }

  /** Returns null instead of throwing an error. */
  async function tryReading(
    counter: 'fullReads' | 'summaryReads' | 'cropReads',
    readLines: () => Promise<ReceiptOcrReading>,
  ) {
    throwIfCanceled();
    stats[counter] += 1;
    try {
      return recordDuration(await readLines()).lines;
    } catch {
      // The `catch` also receives the cancellation error from `recordDuration`. Checking again
      // keeps a cancelled scan from continuing as if just one reading had failed.
      throwIfCanceled();
      return null;
    }
  }
}

/**
 * Returns a copy and replaces an earlier reason, so the last warning is the one that the user
 * sees.
 */
const markForReview = (draft: ReceiptDraft, reviewReason: string): ReceiptDraft => ({
  ...draft,
  needsReview: true,
  reviewReason,
});

/** True if a complete invoice was read. This means that the image is upright. */
function isReadableInvoice(draft: ReceiptDraft, lines: ReceiptOcrLine[]): boolean {
  // All three signs are required. The payment row must be one that `receiptVatSummaryRows` built
  // itself: `includes` compares objects, so a line taken directly from the photo doesn't count.
  // The pattern accepts plain digits, such as 'Tiền thanh toán: 186000', but not '186.000'.
  return (
    canAttachParsedReceipt(draft) &&
    receiptTableCrop(lines) !== null &&
    receiptVatSummaryRows(lines).some(
      (line) => !lines.includes(line) && /^Tiền thanh toán: \d+$/.test(line.text),
    )
  );
}
