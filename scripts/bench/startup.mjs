import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { chromium } from '@playwright/test';
import { serveApp } from '../appFiles.mjs';
import { buildWeb } from '../buildWeb.mjs';
import { expoEnvironment, freePort, makeFolder, prepareBrowser, root, run, tool } from '../environment.mjs';

/** The least that Expo can do: one text on one page. What we add to it is ours to answer for. */
async function buildEmptyApp() {
  const folder = makeFolder('empty-app');
  rmSync(folder, { recursive: true });
  mkdirSync(join(folder, 'app'), { recursive: true });
  const write = (name, text) => writeFileSync(join(folder, name), text);
  write('package.json', JSON.stringify({ name: 'empty', main: 'expo-router/entry' }));
  write(
    'app.json',
    JSON.stringify({
      expo: { name: 'Empty', slug: 'empty', web: { output: 'single' }, plugins: ['expo-router'] },
    }),
  );
  write(
    'app/index.js',
    'import { Text } from \'react-native\';\nexport default () => <Text role="heading">Empty</Text>;\n',
  );
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'));
  await run(tool('expo'), ['export', '--platform', 'web'], {
    cwd: folder,
    env: expoEnvironment,
    quiet: true,
  });
  return join(folder, 'dist');
}

const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

/**
 * From opening the page until it holds what `sought` names, with everything already in the browser's cache. A profile
 * on disk, as people have one: in a private window the databases are several times slower.
 */
async function timeStart(folder, sought, prepare = async () => {}) {
  const server = await serveApp(folder, await freePort());
  const profile = mkdtempSync(join(tmpdir(), 'tandry-profile-'));
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: prepareBrowser().CHROMIUM,
    viewport: { width: 412, height: 892 },
    baseURL: `http://localhost:${server.address().port}`,
  });
  const page = await browser.newPage();
  await prepare(page);
  const times = [];
  for (let visit = 0; visit < 12; visit += 1) {
    await page.goto('/', { waitUntil: 'commit' });
    times.push(await page.evaluate(whenShown, sought));
    // What the app does after its first screen is not the next visit's burden.
    await page.waitForTimeout(300);
  }
  const scripts = await page.evaluate(() =>
    Array.from(document.scripts, ({ src }) => src && new URL(src).pathname).filter(Boolean),
  );
  await browser.close();
  server.close();
  rmSync(profile, { recursive: true, force: true });
  const packed = scripts.reduce((sum, path) => sum + gzipSync(readFileSync(join(folder, path))).length, 0);
  return `${Math.round(median(times.slice(2)))} ms, ${Math.round(packed / 1000)} kB of packed script`;
}

/** Runs in the page, at each of its frames: from outside, Playwright looks only twice a second. */
function whenShown({ selector, text }) {
  return new Promise((resolve) => {
    const look = () => {
      const shown = document.querySelector(selector)?.textContent ?? '';
      if (new RegExp(text).test(shown)) resolve(performance.now());
      else requestAnimationFrame(look);
    };
    look();
  });
}

const heading = { selector: '[role=heading], h1', text: '.' };
const balance = { selector: '#root', text: '\\d\\.\\d{3}\\s₫' };

async function fillWithTransactions(page) {
  const { require } = await import('tsx/cjs/api');
  const { aFinanceDocument } = require('../../testing/records.ts', import.meta.url);
  const { fillDevice } = require('../../e2e/fillDevice.ts', import.meta.url);
  await fillDevice(page, aFinanceDocument({ transactions: 10_000, until: new Date() }));
}

export const rows = [
  {
    name: 'an empty Expo app: page opened to first text',
    run: async () => timeStart(await buildEmptyApp(), heading),
  },
  { name: 'TanDry: page opened to first screen', run: async () => timeStart(await buildWeb(), heading) },
  {
    name: 'TanDry: page opened to the balance of 10,000 transactions',
    run: async () =>
      timeStart(
        await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1' }),
        balance,
        fillWithTransactions,
      ),
  },
];
