/*
 * Reads every selected combination of drawing and shot with the app, and prints for each field how
 * many readings were right, wrong but asked about, or wrong without asking. Two pages in one
 * browser take photos from a shared list, and add to the same counts and times. The totals are
 * printed after both have finished.
 */
import { type Browser, chromium } from '@playwright/test';
import { drawings } from './drawings';
import { type Field, fields, judge, type Verdict } from './judge';
import { openApp } from './openApp';
import { photograph, shots } from './photograph';
import { readPhoto } from './readPhoto';

// Run by scripts/receipts.mjs, with the app served at APP_URL.

const PAGES = 2;
const wanted = process.argv.slice(2);
/**
 * Photos are only described here and rendered later, one at a time. A name has to contain every
 * word from the command line, and without words all photos stay.
 */
const photos = drawings
  .flatMap((drawing) => shots.map((shot) => ({ drawing, shot, name: `${drawing.name}, ${shot.name}` })))
  .filter(({ name }) => wanted.every((word) => name.includes(word)));

const count: Record<Field, Record<Verdict, number>> = {
  total: { right: 0, asked: 0, unasked: 0 },
  date: { right: 0, asked: 0, unasked: 0 },
  merchant: { right: 0, asked: 0, unasked: 0 },
  items: { right: 0, asked: 0, unasked: 0 },
};
const times: number[] = [];

async function readAll(): Promise<void> {
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM });
  await Promise.all(Array.from({ length: PAGES }, () => readSome(browser)));
  await browser.close();

  console.log('\n          right   wrong, and asked to check   wrong, not asked');
  for (const field of fields) {
    const { right, asked, unasked } = count[field];
    const cells = [String(right).padStart(5), String(asked).padStart(28), String(unasked).padStart(19)];
    console.log(field.padEnd(10) + cells.join(''));
  }
  // With an even count this is the upper middle value, and without any times it is 0.
  const middle = times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;
  console.log(`\n${times.length} photos, ${(middle / 1000).toFixed(1)} s each`);
}

async function readSome(browser: Browser): Promise<void> {
  const page = await openApp(browser);
  // `pop` takes photos from the end, so they are read in reverse order, and neither page gets one
  // that the other has taken.
  for (let next = photos.pop(); next; next = photos.pop()) {
    const { drawing, shot, name } = next;
    const { draft, durationMs } = await readPhoto(page, await photograph(browser, drawing, shot));
    times.push(durationMs);
    const verdicts = Object.entries(judge(draft, drawing.truth, shot.cut)) as [Field, Verdict][];
    for (const [field, verdict] of verdicts) count[field][verdict] += 1;
    const wrong = verdicts.filter(([, verdict]) => verdict !== 'right');
    if (wrong.length > 0) console.log(name.padEnd(32), wrong.map((found) => found.join(' ')).join(', '));
  }
}

readAll();
