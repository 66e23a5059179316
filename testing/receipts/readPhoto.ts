import type { Page } from '@playwright/test';
import {
  type ReceiptOcrEngine,
  type ReceiptScanResult,
  scanReceiptSession,
} from '@/src/receipts/capture/scanReceiptSession';

/**
 * Has the text reader of an open page (/dev/platform) read a receipt, as the app does. With `patience` it may take that
 * many times longer: a busy machine must not change what is read.
 */
export async function readPhoto(page: Page, photo: Buffer, patience = 1): Promise<ReceiptScanResult> {
  const uri = await page.evaluate(async (jpeg) => {
    const file = await fetch(`data:image/jpeg;base64,${jpeg}`);
    return URL.createObjectURL(await file.blob());
  }, photo.toString('base64'));
  const result = await scanReceiptSession(uri, readerOf(page, patience), () => Date.now() / patience);
  return { ...result, durationMs: result.durationMs * patience };
}

const readerOf = (page: Page, patience: number): ReceiptOcrEngine => ({
  open: (uri) => page.evaluate((from) => platform.textReader.open(from), uri),
  select: (id, turn) => page.evaluate(([of, by]) => platform.textReader.select(of, by), [id, turn] as const),
  inspect: (id, budget) =>
    page.evaluate(([of, ms]) => platform.textReader.inspect(of, ms), [id, budget * patience] as const),
  direction: (id, budget) =>
    page.evaluate(([of, ms]) => platform.textReader.direction(of, ms), [id, budget * patience] as const),
  inspectWhole: (id, budget) =>
    page.evaluate(([of, ms]) => platform.textReader.inspectWhole!(of, ms), [id, budget * patience] as const),
  crop: (id, { originX, originY, width, height }, budget) =>
    page.evaluate((details) => platform.textReader.crop(...details), [
      ...([id, originX, originY, width, height, budget * patience] as const),
    ] as [string, number, number, number, number, number]),
  close: (id) => page.evaluate((of) => platform.textReader.close(of), id),
});
