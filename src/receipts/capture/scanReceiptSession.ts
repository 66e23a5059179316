import { canAttachParsedReceipt } from '../parser/canAttachReceipt';
import { receiptVatSummaryRows } from '../parser/layout/vatSummary';
import { readLabelledReceipt, withNamelessTotal } from '../parser/parseReceipt';
import type { ReceiptDraft, ReceiptOcrLine } from '../parser/receiptTypes';
import { isReconciled, joinReadings, READINGS_DIFFER, showsTotal } from './mergeReadings';
import {
  linesOutside,
  offsetReceiptCropLines,
  type ReceiptCropRect,
  receiptLineCrops,
  receiptSummaryCrop,
  receiptTableCrop,
  showsAmount,
} from './receiptCrops';
import { inferReceiptRotation, orientReceiptLines, type Rotation } from './textRotation';

export const RECEIPT_SCAN_BUDGET_MS = 20_000;

/** Below this, a digit of the date may be another one. */
const SURE_DATE = 0.7;

const DOUBTFUL_ORIENTATION = 'Không xác định chắc hướng ảnh. Hãy kiểm tra các trường trước khi tiếp tục.';
const OUT_OF_TIME = 'Đã hết thời gian đọc chi tiết. Hãy kiểm tra kết quả hoặc chụp lại ảnh rõ hơn.';

export interface ReceiptOcrReading {
  lines: ReceiptOcrLine[];
  /** Spent by the recogniser itself. */
  durationMs?: number;
  /** The recogniser had read this image before. */
  reused?: boolean;
}

/** A text recogniser that holds one image at a time; `budgetMs` is what it may still take. */
export interface ReceiptOcrEngine {
  open(imageUri: string): Promise<{ id: string }>;
  /** Turns the image clockwise, always counted from how it was opened. */
  select(id: string, rotation: Rotation): Promise<{ width: number; height: number }>;
  inspect(id: string, budgetMs: number): Promise<ReceiptOcrReading>;
  /** Its lines matter for their angles only. */
  direction(id: string, budgetMs: number): Promise<ReceiptOcrReading>;
  /** Reads the image from edge to edge; only for engines whose `inspect` cuts the paper out. */
  inspectWhole?(id: string, budgetMs: number): Promise<ReceiptOcrReading>;
  /** Lines are placed within the part that was asked for. */
  crop(id: string, part: ReceiptCropRect, budgetMs: number): Promise<ReceiptOcrReading>;
  close(id: string): Promise<unknown>;
}

type Phase = 'open' | 'select' | 'inspect' | 'direction' | 'parse' | 'verify' | 'tableRegion';

export interface ReceiptScanStats {
  inspections: number;
  previews: number;
  fullReads: number;
  cropReads: number;
  summaryReads: number;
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

/** Reads the receipt in an image as well as the time allows, and says what a person should check. */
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
  const stopIfCancelled = () => {
    if (signal?.aborted) throw new Error('OCR_CANCELLED');
  };
  stopIfCancelled();
  const start = now();
  const timeLeft = () => Math.max(0, start + RECEIPT_SCAN_BUDGET_MS - now());
  const timed = async <T>(phase: Phase, step: () => T | Promise<T>): Promise<T> => {
    const began = now();
    const result = await step();
    stats.phases[phase] = (stats.phases[phase] ?? 0) + now() - began;
    return result;
  };
  const counted = (reading: ReceiptOcrReading) => {
    stats.nativeMs += reading.durationMs ?? 0;
    stopIfCancelled();
    return reading;
  };

  const { id } = await timed('open', () => engine.open(imageUri));
  try {
    stopIfCancelled();
    if (timeLeft() === 0) throw new Error('OCR_TIMEOUT');
    const { draft: labelled, budgetExceeded } = await read();
    const draft = withNamelessTotal(labelled);
    return {
      draft: budgetExceeded ? flagged(draft, OUT_OF_TIME) : draft,
      durationMs: now() - start,
      budgetExceeded,
      stats,
    };
  } finally {
    await engine.close(id);
  }

  async function read(): Promise<{ draft: ReceiptDraft; budgetExceeded: boolean }> {
    const { size, reading, rotation, rotationLeft, cutShort } = await readUpright();
    let page = orientReceiptLines(reading.lines, size.width, size.height, 0);
    const first = await timed('parse', () => readLabelledReceipt(page));
    if (first.rawText === '') {
      const draft = cutShort ? first : await withWholePhoto(first);
      return { draft, budgetExceeded: cutShort || timeLeft() === 0 };
    }

    const isDoubtful =
      rotation === null
        ? !(await timed('verify', () => readsAsInvoice(first, reading.lines)))
        : rotationLeft !== null && rotationLeft !== 0;
    let doubt = isDoubtful ? DOUBTFUL_ORIENTATION : null;
    const doubted = (draft: ReceiptDraft) => (doubt ? flagged(draft, doubt) : draft);
    const parse = (lines: ReceiptOcrLine[]) => doubted(readLabelledReceipt(lines));
    let draft = doubted(first);
    if (cutShort || timeLeft() === 0) return { draft, budgetExceeded: true };

    const band = draft.amount === null ? receiptSummaryCrop(page, size.width, size.height) : null;
    if (band) {
      const closer = await lookCloser('summaryReads', band);
      if (closer) {
        const lines = [...linesOutside(page, band), ...closer];
        const merged = orientReceiptLines(lines, size.width, size.height, 0);
        const better = parse(merged);
        if (better.amount !== null) [page, draft] = [merged, better];
      }
    }
    if (timeLeft() === 0) return { draft, budgetExceeded: true };
    if (!showsTotal(draft)) {
      const joined = await withWholePhoto(draft);
      if (joined !== draft) {
        draft = doubted(joined);
        return { draft, budgetExceeded: timeLeft() === 0 };
      }
      if (timeLeft() === 0) return { draft, budgetExceeded: true };
    }

    if (engine.inspectWhole && !draft.needsReview && !(await isConfirmed(draft, page))) {
      doubt = READINGS_DIFFER;
      draft = doubted(draft);
    }
    if (isReconciled(draft)) return { draft, budgetExceeded: false };
    const table = await timed('tableRegion', () => receiptTableCrop(page));
    if (!table) return { draft, budgetExceeded: false };
    stopIfCancelled();
    if (timeLeft() === 0) return { draft, budgetExceeded: true };
    const rows = {
      originX: 0,
      originY: table.originY,
      width: size.width,
      height: Math.min(table.height, size.height - table.originY),
    };
    if (rows.height > 0 && rows.width > 0) {
      const closer = await lookCloser('cropReads', rows);
      if (closer) {
        const better = parse([...linesOutside(page, rows), ...closer]);
        if (better.amount === draft.amount && better.lineItems.length > draft.lineItems.length)
          draft = better;
      }
    }
    return { draft, budgetExceeded: timeLeft() === 0 };
  }

  /** Reads the whole image, and once more if it has to be turned first. */
  async function readUpright() {
    stats.fullReads += 1;
    let [size, reading] = await Promise.all([
      timed('select', () => engine.select(id, 0)),
      timed('inspect', () => engine.inspect(id, timeLeft())),
    ]);
    counted(reading);
    if (reading.reused) stats.nativeCacheHits += 1;

    let rotation = inferReceiptRotation(reading.lines);
    if (rotation === null && timeLeft() > 0) {
      stats.inspections += 1;
      rotation = inferReceiptRotation(
        counted(await timed('direction', () => engine.direction(id, timeLeft()))).lines,
      );
    }
    const upright = { size, reading, rotation, rotationLeft: rotation, cutShort: false };
    if (!rotation) return upright;

    const turnBy = rotation;
    if (timeLeft() === 0) return { ...upright, cutShort: true };
    size = await timed('select', () => engine.select(id, turnBy));
    stopIfCancelled();
    if (timeLeft() === 0) return { ...upright, size, cutShort: true };
    stats.fullReads += 1;
    reading = counted(await timed('inspect', () => engine.inspect(id, timeLeft())));
    return { ...upright, size, reading, rotationLeft: inferReceiptRotation(reading.lines) };
  }

  /** Cutting the paper out can lose half of it, with the total: the whole image still shows that. */
  async function withWholePhoto(prepared: ReceiptDraft): Promise<ReceiptDraft> {
    const { inspectWhole } = engine;
    const lines = inspectWhole && (await readAgain('fullReads', () => inspectWhole(id, timeLeft())));
    return lines ? joinReadings(prepared, readLabelledReceipt(orientReceiptLines(lines, 0, 0, 0))) : prepared;
  }

  /** Cleaning the paper can change a digit, which the recogniser is then sure of: only another reading tells. */
  async function isConfirmed(draft: ReceiptDraft, page: ReceiptOcrLine[]): Promise<boolean> {
    const { amount, date, dateConfidence, lineItems } = draft;
    const isSum = lineItems.reduce((sum, { total }) => sum + total, 0) === amount;
    if (amount !== null && !isSum && !(await isReadAgain(page, (line) => showsAmount(line, amount))))
      return false;
    if (date === null || (dateConfidence ?? 0) >= SURE_DATE) return true;
    return isReadAgain(page, (line) => readLabelledReceipt([line]).date === date);
  }

  /** A closer look at its line shows it too. That it stands there twice says nothing: one print is misread in one way. */
  async function isReadAgain(page: ReceiptOcrLine[], shows: (line: ReceiptOcrLine) => boolean) {
    const [place] = receiptLineCrops(page, shows);
    return place !== undefined && ((await lookCloser('summaryReads', place))?.some(shows) ?? false);
  }

  async function lookCloser(count: 'summaryReads' | 'cropReads', part: ReceiptCropRect) {
    const lines = await readAgain(count, () => engine.crop(id, part, timeLeft()));
    return lines && offsetReceiptCropLines(lines, part.originX, part.originY);
  }

  /** Null when that fails, since there is a reading already. */
  async function readAgain(
    count: 'fullReads' | 'summaryReads' | 'cropReads',
    read: () => Promise<ReceiptOcrReading>,
  ) {
    stopIfCancelled();
    stats[count] += 1;
    try {
      return counted(await read()).lines;
    } catch {
      stopIfCancelled();
      return null;
    }
  }
}

const flagged = (draft: ReceiptDraft, reviewReason: string): ReceiptDraft => ({
  ...draft,
  needsReview: true,
  reviewReason,
});

/** An invoice with its table and its sums can only be read from an upright image. */
function readsAsInvoice(draft: ReceiptDraft, lines: ReceiptOcrLine[]): boolean {
  return (
    canAttachParsedReceipt(draft) &&
    receiptTableCrop(lines) !== null &&
    receiptVatSummaryRows(lines).some(
      (line) => !lines.includes(line) && /^Tiền thanh toán: \d+$/.test(line.text),
    )
  );
}
