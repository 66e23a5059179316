/*
 * Scans a photo with the app's own scanReceiptSession, which runs in the test process, while the
 * text recognition runs in the browser page. createTextReader joins the two: its methods forward
 * to platform.textReader through page.evaluate. A slow machine is hidden from the scan by one
 * factor that stretches the budgets and slows the clock. With a factor of 4, a budget of 500 ms
 * becomes 2000 ms in the page, and 8 seconds of real time look like 2 to the scan.
 */
import type { Page } from '@playwright/test';
import {
  type ReceiptOcrEngine,
  type ReceiptScanResult,
  scanReceiptSession,
} from '@/src/receipts/capture/scanReceiptSession';

/** Reads a photo of a receipt in the browser. `timeLimitFactor` gives slow machines more time. */
export async function readPhoto(page: Page, photo: Buffer, timeLimitFactor = 1): Promise<ReceiptScanResult> {
  // Arguments of page.evaluate are serialised, so the photo's bytes travel as base64 text.
  const uri = await page.evaluate(async (jpeg) => {
    const file = await fetch(`data:image/jpeg;base64,${jpeg}`);
    // The object URL is valid only within this page, so the reader must open it in the same page.
    return URL.createObjectURL(await file.blob());
  }, photo.toString('base64'));
  const result = await scanReceiptSession(
    uri,
    createTextReader(page, timeLimitFactor),
    () => Date.now() / timeLimitFactor,
  );
  // Undoes the division in the clock above, so that callers get real milliseconds again.
  return { ...result, durationMs: result.durationMs * timeLimitFactor };
}

const createTextReader = (page: Page, timeLimitFactor: number): ReceiptOcrEngine => ({
  open: (uri) => page.evaluate((from) => platform.textReader.open(from), uri),
  // page.evaluate passes on a single argument, so several values travel as one tuple.
  select: (id, turn) => page.evaluate(([of, by]) => platform.textReader.select(of, by), [id, turn] as const),
  inspect: (id, budget) =>
    page.evaluate(([of, ms]) => platform.textReader.inspect(of, ms), [id, budget * timeLimitFactor] as const),
  direction: (id, budget) =>
    page.evaluate(([of, ms]) => platform.textReader.direction(of, ms), [
      id,
      budget * timeLimitFactor,
    ] as const),
  // The page's reader must implement this method, although its type leaves it optional, because
  // the scan always finds it on this engine.
  inspectWhole: (id, budget) =>
    page.evaluate(([of, ms]) => platform.textReader.inspectWhole!(of, ms), [
      id,
      budget * timeLimitFactor,
    ] as const),
  crop: (id, { originX, originY, width, height }, budget) =>
    page.evaluate((details) => platform.textReader.crop(...details), [
      ...([id, originX, originY, width, height, budget * timeLimitFactor] as const),
    ] as [string, number, number, number, number, number]),
  close: (id) => page.evaluate((of) => platform.textReader.close(of), id),
});
