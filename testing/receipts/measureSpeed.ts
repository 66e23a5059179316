import { type Browser, chromium, type Page } from '@playwright/test';
import type * as TesseractPackage from 'tesseract.js';
import { hardShots } from './hard/hardPhotoSettings';
import { photographHard } from './hard/renderHardPhoto';
import { openApp } from './openApp';
import { readPhoto } from './readPhoto';
import { photograph, shots } from './renderPhoto';
import { drawings } from './sampleReceipts';

// Run by scripts/bench/reading.mjs.

const PATIENCE = 10;

declare global {
  var bareRecogniser: TesseractPackage.Worker;
  /** How often the photo was read from edge to edge, since its page gave no total. */
  var wholeReadings: number;
}

/** Every scene once, each with another receipt. */
const photos = [
  ...shots.map((shot) => (browser: Browser, n: number) => photograph(browser, drawingAt(n), shot)),
  ...hardShots
    .filter(({ slow }) => !slow)
    .map((shot) => async (browser: Browser, n: number) => {
      return (await photographHard(browser, drawingAt(n), shot)).jpeg;
    }),
];

const drawingAt = (n: number) => drawings[n % drawings.length]!;

async function timeReading(): Promise<void> {
  const launch = () => chromium.launch({ executablePath: process.env.CHROMIUM });
  const [reader, camera] = await Promise.all([launch(), launch()]);
  const page = await openApp(reader);
  await addBareRecogniser(page);

  const shares: Record<'page' | 'both', number[]> = { page: [], both: [] };
  const times: number[] = [];
  for (const [n, take] of photos.entries()) {
    const photo = await take(camera, n);
    await page.evaluate(() => {
      globalThis.wholeReadings = 0;
    });
    // In turns, since other work on the machine slows both.
    const { durationMs } = await readPhoto(page, photo, PATIENCE);
    const bareMs = await page.evaluate(async (jpeg) => {
      const start = performance.now();
      await bareRecogniser.recognize(`data:image/jpeg;base64,${jpeg}`, {}, { blocks: true });
      return performance.now() - start;
    }, photo.toString('base64'));
    times.push(durationMs);
    shares[(await page.evaluate(() => wholeReadings)) > 0 ? 'both' : 'page'].push(durationMs / bareMs);
  }
  await Promise.all([reader.close(), camera.close()]);

  const say = (some: number[]) =>
    `${middleOf(some).toFixed(2)} times the recogniser alone (${some.length} photos)`;
  console.log(
    `${Math.round(middleOf(times))} ms, ${say(shares.page)}; page and whole photo: ${say(shares.both)}`,
  );
}

async function addBareRecogniser(page: Page): Promise<void> {
  await page.addScriptTag({ path: require.resolve('tesseract.js/dist/tesseract.min.js') });
  await page.evaluate(async () => {
    const files = `${location.origin}/reader`;
    const corePath = `${files}/tesseract-core-simd-lstm.js`;
    const options = { workerPath: `${files}/worker.min.js`, corePath, langPath: files, workerBlobURL: false };
    const { Tesseract } = globalThis as unknown as { Tesseract: typeof TesseractPackage };
    globalThis.bareRecogniser = await Tesseract.createWorker('vie', 1, { ...options, cacheMethod: 'none' });

    const { textReader } = platform;
    const { inspectWhole } = textReader;
    textReader.inspectWhole = (...details) => {
      globalThis.wholeReadings += 1;
      return inspectWhole!(...details);
    };
  });
}

const middleOf = (some: number[]) => some.toSorted((a, b) => a - b)[Math.floor(some.length / 2)] ?? 0;

timeReading();
