/*
 * Compares the time the app needs to read a photo with the time of a bare Tesseract worker on the
 * same photo in the same page. The worker is created once and kept in a global of the page, so its
 * start isn't part of the measured times. Both readings then run nine times in turns, and the
 * medians are printed with their ratio.
 */
import { chromium } from '@playwright/test';
import type * as TesseractPackage from 'tesseract.js';
import { drawings } from './drawings';
import { openApp } from './openApp';
import { photograph, shots } from './photograph';
import { readPhoto } from './readPhoto';

// Run by scripts/bench/reading.mjs.

declare global {
  // Lives in the page, not in Node. It has to be a var, since let and const don't add a property
  // to the type of globalThis.
  var bareRecogniser: TesseractPackage.Worker;
}

async function timeReading(): Promise<void> {
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM });
  const photo = await photograph(browser, drawings[0]!, shots[0]!);
  const page = await openApp(browser);
  await page.addScriptTag({ path: require.resolve('tesseract.js/dist/tesseract.min.js') });
  await page.evaluate(async () => {
    // The worker, the core and the language data are loaded from the origin of the app, which must
    // serve them under /reader.
    const files = `${location.origin}/reader`;
    const corePath = `${files}/tesseract-core-simd-lstm.js`;
    const options = { workerPath: `${files}/worker.min.js`, corePath, langPath: files, workerBlobURL: false };
    const { Tesseract } = globalThis as unknown as { Tesseract: typeof TesseractPackage };
    globalThis.bareRecogniser = await Tesseract.createWorker('vie', 1, { ...options, cacheMethod: 'none' });
  });

  const [ours, bare]: [number[], number[]] = [[], []];
  // In turns, since other work on the machine slows both.
  for (let n = 0; n < 9; n += 1) {
    ours.push((await readPhoto(page, photo)).durationMs);
    bare.push(
      await page.evaluate(async (jpeg) => {
        // The clock starts inside the page, so the transfer of the photo from Node isn't counted.
        const start = performance.now();
        await bareRecogniser.recognize(`data:image/jpeg;base64,${jpeg}`, {}, { blocks: true });
        return performance.now() - start;
      }, photo.toString('base64')),
    );
  }
  await browser.close();
  // Index 4 is the median of nine sorted times and must change together with the number of rounds.
  // The comparison function is needed because sort compares text by default and would put 1000
  // before 900.
  const [result, recogniser] = [ours, bare].map((times) => times.sort((a, b) => a - b)[4]!);
  // A reading of 1500 ms against 1200 ms for the bare worker gives 1.25.
  const share = (result! / recogniser!).toFixed(2);
  console.log(`${Math.round(result!)} ms, ${share} times the recogniser alone`);
}

timeReading();
