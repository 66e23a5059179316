/*
 * Compares how long the app takes to read a photo with how long Tesseract alone takes for the same
 * photo, and prints the medians. One page holds both the app and an extra Tesseract worker, and
 * each photo goes through one after the other. Dividing the two times makes the result depend less
 * on the speed of the computer. The ratios are kept in two groups, depending on whether the app
 * also read the whole photo.
 */
import { type Browser, chromium, type Page } from '@playwright/test';
import type * as TesseractPackage from 'tesseract.js';
import { hardPhotoSettings } from './hard/hardPhotoSettings';
import { renderHardPhoto } from './hard/renderHardPhoto';
import { openApp } from './openApp';
import { readPhoto } from './readPhoto';
import { photoSettings, renderPhoto } from './renderPhoto';
import { sampleReceipts } from './sampleReceipts';

// To run this program, use scripts/bench/reading.mjs.

const timeLimitFactor = 10;

/**
 * These variables live in the browser page, not in Node. They are reached only through
 * `page.evaluate`.
 */
declare global {
  var tesseractWorker: TesseractPackage.Worker;
  /** Counts how often the app read the whole photo, because it found no total on the detected receipt. */
  var wholePhotoReadingCount: number;
}

/** Each function renders a photo with different settings. `index` selects the receipt. */
const photoRenderers = [
  ...photoSettings.map(
    (settings) => (browser: Browser, index: number) => renderPhoto(browser, getReceipt(index), settings),
  ),
  ...hardPhotoSettings
    .filter(({ isSlow }) => !isSlow)
    .map((settings) => async (browser: Browser, index: number) => {
      return (await renderHardPhoto(browser, getReceipt(index), settings)).jpeg;
    }),
];

/**
 * Starts again with the first receipt when the index passes the end, because there can be more
 * renderers than receipts.
 */
const getReceipt = (index: number) => sampleReceipts[index % sampleReceipts.length]!;

async function measureSpeed(): Promise<void> {
  const launchBrowser = () => chromium.launch({ executablePath: process.env.CHROMIUM });
  const [readerBrowser, renderBrowser] = await Promise.all([launchBrowser(), launchBrowser()]);
  const page = await openApp(readerBrowser);
  // Needs the opened app, because it wraps a method of the app's `platform` object.
  await addTesseractWorker(page);

  const timeRatiosByArea: Record<'page' | 'both', number[]> = { page: [], both: [] };
  const readingTimes: number[] = [];
  for (const [index, render] of photoRenderers.entries()) {
    const photo = await render(renderBrowser, index);
    // Resets the count before each photo. Otherwise one reading of a whole photo would put all
    // later photos into the "both" group.
    await page.evaluate(() => {
      globalThis.wholePhotoReadingCount = 0;
    });
    // Repeats both measurements in turn, so that other programs slow them equally.
    const { durationMs } = await readPhoto(page, photo, timeLimitFactor);
    // The function runs in the page, so the photo is passed to it as base64 text. The clock starts
    // inside the page, which keeps the transfer of the photo out of the measured time.
    const tesseractMs = await page.evaluate(async (jpeg) => {
      const start = performance.now();
      await tesseractWorker.recognize(`data:image/jpeg;base64,${jpeg}`, {}, { blocks: true });
      return performance.now() - start;
    }, photo.toString('base64'));
    readingTimes.push(durationMs);
    timeRatiosByArea[(await page.evaluate(() => wholePhotoReadingCount)) > 0 ? 'both' : 'page'].push(
      durationMs / tesseractMs,
    );
  }
  await Promise.all([readerBrowser.close(), renderBrowser.close()]);

  const describeRatios = (values: number[]) =>
    `${getMedian(values).toFixed(2)} times the recognizer alone (${values.length} photos)`;
  console.log(
    `${Math.round(getMedian(readingTimes))} ms, ${describeRatios(timeRatiosByArea.page)}; page and whole photo: ${describeRatios(timeRatiosByArea.both)}`,
  );
}

async function addTesseractWorker(page: Page): Promise<void> {
  await page.addScriptTag({ path: require.resolve('tesseract.js/dist/tesseract.min.js') });
  await page.evaluate(async () => {
    const readerUrl = `${location.origin}/reader`;
    const corePath = `${readerUrl}/tesseract-core-simd-lstm.js`;
    const workerOptions = {
      workerPath: `${readerUrl}/worker.min.js`,
      corePath,
      langPath: readerUrl,
      workerBlobURL: false,
    };
    const { Tesseract } = globalThis as unknown as { Tesseract: typeof TesseractPackage };
    globalThis.tesseractWorker = await Tesseract.createWorker('vie', 1, {
      ...workerOptions,
      cacheMethod: 'none',
    });

    // Replaces the method with one that counts the call, then passes on the same arguments and
    // result. The app still behaves as before, but the count shows which photos needed the second
    // reading.
    const { textReader } = platform;
    const { inspectWhole } = textReader;
    textReader.inspectWhole = (...details) => {
      globalThis.wholePhotoReadingCount += 1;
      return inspectWhole!(...details);
    };
  });
}

/**
 * Sorts a copy, so the order of the caller's list stays the same. An even count gives the upper
 * middle value, and an empty list gives 0, so a group without photos is printed as 0.00.
 */
const getMedian = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

measureSpeed();
