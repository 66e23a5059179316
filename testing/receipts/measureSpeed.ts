import { type Browser, chromium, type Page } from '@playwright/test';
import type * as TesseractPackage from 'tesseract.js';
import { hardPhotoSettings } from './hard/hardPhotoSettings';
import { renderHardPhoto } from './hard/renderHardPhoto';
import { openApp } from './openApp';
import { readPhoto } from './readPhoto';
import { photoSettings, renderPhoto } from './renderPhoto';
import { sampleReceipts } from './sampleReceipts';

// Started by scripts/bench/reading.mjs.

const timeFactor = 10;

declare global {
  var bareRecognizer: TesseractPackage.Worker;
  /** How often the app read the whole photo, because it found no total on the detected page. */
  var wholePhotoReadings: number;
}

/** One photo for each of the settings, with different receipts. */
const photos = [
  ...photoSettings.map(
    (settings) => (browser: Browser, index: number) => renderPhoto(browser, receiptAt(index), settings),
  ),
  ...hardPhotoSettings
    .filter(({ isSlow }) => !isSlow)
    .map((settings) => async (browser: Browser, index: number) => {
      return (await renderHardPhoto(browser, receiptAt(index), settings)).jpeg;
    }),
];

const receiptAt = (index: number) => sampleReceipts[index % sampleReceipts.length]!;

async function measureSpeed(): Promise<void> {
  const launch = () => chromium.launch({ executablePath: process.env.CHROMIUM });
  const [readerBrowser, renderBrowser] = await Promise.all([launch(), launch()]);
  const page = await openApp(readerBrowser);
  await addBareRecognizer(page);

  const timeRatios: Record<'page' | 'both', number[]> = { page: [], both: [] };
  const times: number[] = [];
  for (const [index, render] of photos.entries()) {
    const photo = await render(renderBrowser, index);
    await page.evaluate(() => {
      globalThis.wholePhotoReadings = 0;
    });
    // The measurements alternate, so that other work on the machine affects them equally.
    const { durationMs } = await readPhoto(page, photo, timeFactor);
    const bareMs = await page.evaluate(async (jpeg) => {
      const start = performance.now();
      await bareRecognizer.recognize(`data:image/jpeg;base64,${jpeg}`, {}, { blocks: true });
      return performance.now() - start;
    }, photo.toString('base64'));
    times.push(durationMs);
    timeRatios[(await page.evaluate(() => wholePhotoReadings)) > 0 ? 'both' : 'page'].push(
      durationMs / bareMs,
    );
  }
  await Promise.all([readerBrowser.close(), renderBrowser.close()]);

  const describe = (values: number[]) =>
    `${median(values).toFixed(2)} times the recognizer alone (${values.length} photos)`;
  console.log(
    `${Math.round(median(times))} ms, ${describe(timeRatios.page)}; page and whole photo: ${describe(timeRatios.both)}`,
  );
}

async function addBareRecognizer(page: Page): Promise<void> {
  await page.addScriptTag({ path: require.resolve('tesseract.js/dist/tesseract.min.js') });
  await page.evaluate(async () => {
    const files = `${location.origin}/reader`;
    const corePath = `${files}/tesseract-core-simd-lstm.js`;
    const options = { workerPath: `${files}/worker.min.js`, corePath, langPath: files, workerBlobURL: false };
    const { Tesseract } = globalThis as unknown as { Tesseract: typeof TesseractPackage };
    globalThis.bareRecognizer = await Tesseract.createWorker('vie', 1, { ...options, cacheMethod: 'none' });

    const { textReader } = platform;
    const { inspectWhole } = textReader;
    textReader.inspectWhole = (...details) => {
      globalThis.wholePhotoReadings += 1;
      return inspectWhole!(...details);
    };
  });
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

measureSpeed();
