/*
 * Measures how well the app reads rendered receipt photos, and prints a table of the results for
 * each field. The command line selects a list of photos, each with a function that renders it only
 * when its turn comes. Two pages take photos from this shared list until it is empty, and add to
 * the same counts, times and errors, which are printed after both have finished. A failed reading
 * is counted and the run continues.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { type Browser, chromium } from '@playwright/test';
import { type CheckedField, checkedFields, checkReading, type FieldResult } from './checkReading';
import { hardPhotoSettings } from './hard/hardPhotoSettings';
import { renderHardPhoto } from './hard/renderHardPhoto';
import { openApp } from './openApp';
import { readPhoto } from './readPhoto';
import { photoSettings, renderPhoto } from './renderPhoto';
import { sampleReceipts } from './sampleReceipts';

// To run this program, use scripts/receipts.mjs.

const parallelPageCount = 2;
const timeLimitFactor = 10;
const { positionals, values } = parseArgs({ allowPositionals: true, options: { save: { type: 'string' } } });
/**
 * The word "hard" selects the set of photos, so it must not be used to filter their names as well.
 */
const searchWords = positionals.filter((word) => word !== 'hard');
/**
 * Adding both indexes shifts the selection with each setting: the first setting uses receipts 0,
 * 3, 6 and so on, the second 2, 5, 8. A slow setting gets exactly one receipt. Search words turn
 * this selection off, so that a photo asked for by name is not left out.
 */
const allPhotos = positionals.includes('hard')
  ? hardPhotoSettings.flatMap((settings, settingsIndex) =>
      sampleReceipts
        // Renders only some of the hard photos, to save time.
        .filter(
          (_, receiptIndex) =>
            searchWords.length > 0 ||
            (receiptIndex + settingsIndex) % (settings.isSlow ? sampleReceipts.length : 3) === 0,
        )
        .map((receipt) => ({
          receipt,
          name: `${receipt.name}, ${settings.name}`,
          isTotalCutOff: false,
          render: (browser: Browser) => renderHardPhoto(browser, receipt, settings),
        })),
    )
  : sampleReceipts.flatMap((receipt) =>
      photoSettings.map((settings) => ({
        receipt,
        name: `${receipt.name}, ${settings.name}`,
        isTotalCutOff: settings.isCutOff,
        // Returns the same shape as the hard photos, so that both kinds can be read by the same
        // loop.
        render: async (browser: Browser) => ({
          jpeg: await renderPhoto(browser, receipt, settings),
          corners: null,
        }),
      })),
    );
/**
 * A name has to contain every search word, in the same upper and lower case. Without search words,
 * all photos stay.
 */
const photos = allPhotos.filter(({ name }) => searchWords.every((word) => name.includes(word)));
/**
 * Has to be counted here, because the pages remove photos from the list until none are left.
 */
const photoCount = photos.length;

const resultCounts: Record<CheckedField, Record<FieldResult, number>> = {
  total: { correct: 0, flagged: 0, unnoticed: 0 },
  date: { correct: 0, flagged: 0, unnoticed: 0 },
  merchant: { correct: 0, flagged: 0, unnoticed: 0 },
  items: { correct: 0, flagged: 0, unnoticed: 0 },
};
const readingTimes: number[] = [];
const unnoticedErrors: string[] = [];

async function measureAccuracy(): Promise<void> {
  const launchBrowser = () => chromium.launch({ executablePath: process.env.CHROMIUM });
  // Uses one browser to read photos and another to render them, because rendering is slow.
  const [readerBrowser, renderBrowser] = await Promise.all([launchBrowser(), launchBrowser()]);
  // Both loops share one list. No photo is read twice, because `shift` removes it before the other
  // loop can run.
  await Promise.all(
    Array.from({ length: parallelPageCount }, () => readPhotos(readerBrowser, renderBrowser)),
  );
  await Promise.all([readerBrowser.close(), renderBrowser.close()]);

  console.log('\n          correct   wrong, user asked to check   wrong, user not warned');
  for (const field of checkedFields) {
    const { correct, flagged, unnoticed } = resultCounts[field];
    const resultColumns = [
      String(correct).padStart(7),
      String(flagged).padStart(29),
      String(unnoticed).padStart(26),
    ];
    console.log(field.padEnd(10) + resultColumns.join(''));
  }
  // Takes the upper of the two middle values if the count is even: with four times, the one at
  // index 2. Failed readings have no time, so the median leaves them out, while the photo count
  // includes them. If nothing was read, the result is 0.
  const medianMs = readingTimes.sort((a, b) => a - b)[Math.floor(readingTimes.length / 2)] ?? 0;
  console.log(`\n${photoCount} photos, ${(medianMs / 1000).toFixed(1)} s each`);
  if (unnoticedErrors.length > 0)
    console.log(`\nWrong, user not warned:\n${unnoticedErrors.sort().join('\n')}`);
}

async function readPhotos(readerBrowser: Browser, renderBrowser: Browser): Promise<void> {
  const page = await openApp(readerBrowser);
  for (let photo = photos.shift(); photo; photo = photos.shift()) {
    const { receipt, isTotalCutOff, name, render } = photo;
    const { jpeg, corners } = await render(renderBrowser);
    // Saves before reading, so that photos the app fails to read are saved too.
    if (values.save) savePhoto(values.save, name, jpeg, { ...receipt.expected, corners });
    // Turns a failure into a value, so that one unreadable photo doesn't end the loop and reject
    // the whole measurement.
    const reading = await readPhoto(page, jpeg, timeLimitFactor).catch((error: Error) => error);
    if (reading instanceof Error) {
      // If the app can't read the photo, the user has to enter all values by hand.
      for (const field of checkedFields) resultCounts[field].flagged += 1;
      console.log(name.padEnd(32), reading.message.split('\n')[0]);
      continue;
    }
    readingTimes.push(reading.durationMs);
    const fieldResults = Object.entries(checkReading(reading.draft, receipt.expected, isTotalCutOff)) as [
      CheckedField,
      FieldResult,
    ][];
    for (const [field, result] of fieldResults) resultCounts[field][result] += 1;
    const wrongResults = fieldResults.filter(([, result]) => result !== 'correct');
    const problems = [
      ...wrongResults.map((fieldAndResult) => fieldAndResult.join(' ')),
      ...(reading.budgetExceeded ? ['time limit exceeded'] : []),
    ];
    if (problems.length > 0) console.log(name.padEnd(32), problems.join(', '));
    const unnoticedFields = wrongResults
      .filter(([, result]) => result === 'unnoticed')
      .map(([field]) => field);
    if (unnoticedFields.length > 0) unnoticedErrors.push(`${name}: ${unnoticedFields.join(', ')}`);
  }
}

/** Saves a photo, and a JSON file with the expected values. */
function savePhoto(folder: string, name: string, jpeg: Buffer, expected: object): void {
  mkdirSync(folder, { recursive: true });
  // Each run of other characters becomes one hyphen, so "a, b" is saved as "a-b".
  const file = join(folder, name.replaceAll(/\W+/g, '-'));
  writeFileSync(`${file}.jpg`, jpeg);
  writeFileSync(`${file}.json`, `${JSON.stringify(expected, null, 2)}\n`);
}

measureAccuracy();
