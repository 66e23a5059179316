import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test as base, type Page } from '@playwright/test';
import { type PhotoSettings, renderPhoto } from '@/testing/receipts/renderPhoto';
import { sampleReceipts } from '@/testing/receipts/sampleReceipts';

const findSampleReceipt = (name: string) => sampleReceipts.find((receipt) => receipt.name === name)!;

/** With these settings, the whole receipt fits in the camera's picture, in portrait and in landscape format. */
const onWoodenTable: PhotoSettings = { name: 'on a table', width: 1080, paperShare: 0.7, background: 'wood' };

/** For tests in which the camera shows the receipt "cafe". */
export const test = base.extend({
  launchOptions: [
    async ({ launchOptions, playwright }, use, { workerIndex, project }) => {
      const drawingBrowser = await playwright.chromium.launch(launchOptions);
      // The fake camera needs a video file. A single frame is enough.
      mkdirSync(project.outputDir, { recursive: true });
      const videoFile = join(project.outputDir, `camera-${workerIndex}.mjpeg`);
      writeFileSync(videoFile, await renderPhoto(drawingBrowser, findSampleReceipt('cafe'), onWoodenTable));
      await drawingBrowser.close();
      const args = [...(launchOptions.args ?? []), `--use-file-for-fake-video-capture=${videoFile}`];
      await use({ ...launchOptions, args });
    },
    { scope: 'worker' },
  ],
});

/** A photo of a receipt, to choose from the gallery. */
export const receiptPhoto = async (page: Page, name: string) => ({
  name: `${name}.jpg`,
  mimeType: 'image/jpeg',
  buffer: await renderPhoto(page.context().browser()!, findSampleReceipt(name), onWoodenTable),
});
