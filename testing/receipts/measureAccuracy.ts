import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { type Browser, chromium } from '@playwright/test';
import { type Field, fields, judge, type Verdict } from './checkReading';
import { hardShots } from './hard/hardPhotoSettings';
import { photographHard } from './hard/renderHardPhoto';
import { openApp } from './openApp';
import { readPhoto } from './readPhoto';
import { photograph, shots } from './renderPhoto';
import { drawings } from './sampleReceipts';

// Run by scripts/receipts.mjs, with the app served at APP_URL.

const PAGES = 2;
const PATIENCE = 10;
const { positionals, values } = parseArgs({ allowPositionals: true, options: { save: { type: 'string' } } });
const wanted = positionals.filter((word) => word !== 'hard');
const all = positionals.includes('hard')
  ? hardShots.flatMap((shot, n) =>
      drawings
        // Unless some are asked for, each in a third of the scenes: all of them would take half an hour.
        .filter((_, at) => wanted.length > 0 || (at + n) % (shot.slow ? drawings.length : 3) === 0)
        .map((drawing) => ({
          drawing,
          name: `${drawing.name}, ${shot.name}`,
          isCut: false,
          take: (browser: Browser) => photographHard(browser, drawing, shot),
        })),
    )
  : drawings.flatMap((drawing) =>
      shots.map((shot) => ({
        drawing,
        name: `${drawing.name}, ${shot.name}`,
        isCut: shot.cut,
        take: async (browser: Browser) => ({ jpeg: await photograph(browser, drawing, shot), corners: null }),
      })),
    );
const photos = all.filter(({ name }) => wanted.every((word) => name.includes(word)));
const many = photos.length;

const count: Record<Field, Record<Verdict, number>> = {
  total: { right: 0, asked: 0, unasked: 0 },
  date: { right: 0, asked: 0, unasked: 0 },
  merchant: { right: 0, asked: 0, unasked: 0 },
  items: { right: 0, asked: 0, unasked: 0 },
};
const times: number[] = [];
const unasked: string[] = [];

async function readAll(): Promise<void> {
  const launch = () => chromium.launch({ executablePath: process.env.CHROMIUM });
  // Drawing must not take the reader's time: each has a browser of its own.
  const [reader, camera] = await Promise.all([launch(), launch()]);
  await Promise.all(Array.from({ length: PAGES }, () => readSome(reader, camera)));
  await Promise.all([reader.close(), camera.close()]);

  console.log('\n          right   wrong, and asked to check   wrong, not asked');
  for (const field of fields) {
    const { right, asked, unasked } = count[field];
    const cells = [String(right).padStart(5), String(asked).padStart(28), String(unasked).padStart(19)];
    console.log(field.padEnd(10) + cells.join(''));
  }
  const middle = times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;
  console.log(`\n${many} photos, ${(middle / 1000).toFixed(1)} s each`);
  if (unasked.length > 0) console.log(`\nWrong, not asked:\n${unasked.sort().join('\n')}`);
}

async function readSome(reader: Browser, camera: Browser): Promise<void> {
  const page = await openApp(reader);
  for (let next = photos.shift(); next; next = photos.shift()) {
    const { drawing, isCut, name, take } = next;
    const { jpeg, corners } = await take(camera);
    if (values.save) save(values.save, name, jpeg, { ...drawing.truth, corners });
    const read = await readPhoto(page, jpeg, PATIENCE).catch((error: Error) => error);
    if (read instanceof Error) {
      // The app says so, and everything is typed by hand.
      for (const field of fields) count[field].asked += 1;
      console.log(name.padEnd(32), read.message.split('\n')[0]);
      continue;
    }
    times.push(read.durationMs);
    const verdicts = Object.entries(judge(read.draft, drawing.truth, isCut)) as [Field, Verdict][];
    for (const [field, verdict] of verdicts) count[field][verdict] += 1;
    const wrong = verdicts.filter(([, verdict]) => verdict !== 'right');
    const remarks = [
      ...wrong.map((found) => found.join(' ')),
      ...(read.budgetExceeded ? ['out of time'] : []),
    ];
    if (remarks.length > 0) console.log(name.padEnd(32), remarks.join(', '));
    const silent = wrong.filter(([, verdict]) => verdict === 'unasked').map(([field]) => field);
    if (silent.length > 0) unasked.push(`${name}: ${silent.join(', ')}`);
  }
}

/** The photo, and beside it what is printed on the paper and where its corners are. */
function save(folder: string, name: string, jpeg: Buffer, truth: object): void {
  mkdirSync(folder, { recursive: true });
  const file = join(folder, name.replaceAll(/\W+/g, '-'));
  writeFileSync(`${file}.jpg`, jpeg);
  writeFileSync(`${file}.json`, `${JSON.stringify(truth, null, 2)}\n`);
}

readAll();
