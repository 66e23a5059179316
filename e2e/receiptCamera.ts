import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test as base, type Page } from '@playwright/test';
import { type PhotoSettings, renderPhoto } from '@/testing/receipts/renderPhoto';
import { sampleReceipts } from '@/testing/receipts/sampleReceipts';

const findSampleReceipt = (name: string) => sampleReceipts.find((receipt) => receipt.name === name)!;

/** Settings for a photo that shows the whole receipt. */
const woodenTableSettings: PhotoSettings = {
  name: 'on a table',
  width: 1080,
  paperFillRatio: 0.7,
  background: 'wood',
};

/** For tests with a simulated camera, which shows the sample receipt "cafe". */
export const test = base.extend({
  launchOptions: [
    async ({ launchOptions, playwright }, use, { workerIndex, project }) => {
      const drawingBrowser = await playwright.chromium.launch(launchOptions);
      // The browser needs a video file to simulate a camera. A video with one image is enough.
      mkdirSync(project.outputDir, { recursive: true });
      const videoFile = join(project.outputDir, `camera-${workerIndex}.mjpeg`);
      writeFileSync(
        videoFile,
        await renderPhoto(drawingBrowser, findSampleReceipt('cafe'), woodenTableSettings),
      );
      await drawingBrowser.close();
      const args = [...(launchOptions.args ?? []), `--use-file-for-fake-video-capture=${videoFile}`];
      await use({ ...launchOptions, args });
    },
    { scope: 'worker' },
  ],
});

/** Returns a photo of a sample receipt, which a test can choose from the gallery. */
export const receiptPhoto = async (page: Page, name: string) => ({
  name: `${name}.jpg`,
  mimeType: 'image/jpeg',
  buffer: await renderPhoto(page.context().browser()!, findSampleReceipt(name), woodenTableSettings),
});
