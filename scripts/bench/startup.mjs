import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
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

/** From opening the page to the first heading, with everything already in the browser's cache. */
async function firstScreen(folder) {
  const server = await serveApp(folder, await freePort());
  const browser = await chromium.launch({ executablePath: prepareBrowser() });
  const page = await browser.newPage({ viewport: { width: 412, height: 892 } });
  const scripts = new Map();
  page.on('response', async (response) => {
    if (response.request().resourceType() === 'script') scripts.set(response.url(), await response.body());
  });
  const times = [];
  for (let visit = 0; visit < 7; visit += 1) {
    const start = performance.now();
    await page.goto(`http://localhost:${server.address().port}/`, { waitUntil: 'commit' });
    await page.getByRole('heading').first().waitFor();
    times.push(performance.now() - start);
  }
  await browser.close();
  server.close();
  const packed = [...scripts.values()].reduce((sum, script) => sum + gzipSync(script).length, 0);
  return `${Math.round(median(times.slice(1)))} ms, ${Math.round(packed / 1000)} kB of packed script`;
}

export const rows = [
  {
    name: 'an empty Expo app: page opened to first text',
    run: async () => firstScreen(await buildEmptyApp()),
  },
  { name: 'TanDry: page opened to first screen', run: async () => firstScreen(await buildWeb()) },
];
