import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { require as load } from 'tsx/cjs/api';
import { appFiles, ownServerSettings, serveApp } from '../appFiles.mjs';
import { buildWeb } from '../buildWeb.mjs';
import { expoEnvironment, freePort, makeFolder, prepareBrowser, root, run, tool } from '../environment.mjs';

const from = (path) => load(path, import.meta.url);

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

const heading = { selector: '[role=heading], h1', text: '.' };
const balance = { selector: '#root', text: '\\d\\.\\d{3}\\s₫' };
const life = (transactions) =>
  from('../../testing/records.ts').aFinanceDocument({ transactions, until: new Date() });

/** Everything that is kept for a person without an account lies on the device. */
const onDevice = (transactions) => ({
  sought: balance,
  prepare: (page) => from('../../e2e/fillDevice.ts').fillDevice(page, life(transactions)),
});

const signedIn = (transactions) => ({
  sought: balance,
  async serve(folder) {
    const server = await from('../../testing/server/startServer.ts').startServer({ app: appFiles(folder) });
    const account = server.addAccount();
    server.fill(account, life(transactions));
    return { address: server.address, stop: server.stop, account };
  },
  async prepare(page, { account }) {
    await from('../../e2e/signedIn.ts').signIn(page, account);
    await page
      .getByText(/\d\.\d{3}\s₫/)
      .first()
      .waitFor();
    // Until all records are stored: 30,000 of them take a while.
    await page.waitForTimeout(transactions / 4);
  },
});

async function serveFiles(folder) {
  const server = await serveApp(folder, await freePort());
  return { address: `http://localhost:${server.address().port}`, stop: () => server.close() };
}

/** A profile on disk, as people have one: in a private window the databases are several times slower. */
async function openVisitor(folder, { sought, serve = serveFiles, prepare = async () => {} }) {
  const server = await serve(folder);
  const profile = mkdtempSync(join(tmpdir(), 'tandry-profile-'));
  const browser = await from('@playwright/test').chromium.launchPersistentContext(profile, {
    executablePath: prepareBrowser().CHROMIUM,
    viewport: { width: 412, height: 892 },
    locale: 'vi-VN',
    baseURL: server.address,
    ignoreHTTPSErrors: true,
  });
  const page = await browser.newPage();
  await prepare(page, server);
  return {
    /** From opening the page until it holds what is sought, with everything already in the browser's cache. */
    async visit() {
      await page.goto('/', { waitUntil: 'commit' });
      const time = await page.evaluate(whenShown, sought);
      // What the app does after its first screen is not the next visit's burden.
      await page.waitForTimeout(1_500);
      return time;
    },
    async packedScript() {
      const paths = await page.evaluate(() =>
        Array.from(document.scripts, ({ src }) => src && new URL(src).pathname).filter(Boolean),
      );
      return paths.reduce((sum, path) => sum + gzipSync(readFileSync(join(folder, path))).length, 0);
    },
    rest: () => page.goto('about:blank'),
    async leave() {
      await browser.close();
      await server.stop();
      rmSync(profile, { recursive: true, force: true });
    },
  };
}

/** Runs in the page, at each of its frames: from outside, Playwright looks only twice a second. */
function whenShown({ selector, text }) {
  return new Promise((resolve) => {
    const look = () => {
      // biome-ignore lint/performance/useDomNodeTextContent: what is covered is not shown
      const shown = document.querySelector(selector)?.innerText ?? '';
      if (new RegExp(text).test(shown)) resolve(performance.now());
      else requestAnimationFrame(look);
    };
    look();
  });
}

const starts = {
  'an empty Expo app: page opened to first text': { sought: heading, empty: true },
  'TanDry: page opened to first screen': { sought: heading },
  'the balance of 100 transactions on this device': onDevice(100),
  'the balance of 30,000 transactions on this device': onDevice(30_000),
  'the balance of 100 transactions of an account': signedIn(100),
  'the balance of 30,000 transactions of an account': signedIn(30_000),
};

const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
let measuring = null;

/** All take turns: on a machine with other work, only times of the same minutes can be compared. */
async function measure() {
  const empty = await buildEmptyApp();
  const app = await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...ownServerSettings });
  const visitors = [];
  for (const start of Object.values(starts))
    visitors.push(await openVisitor(start.empty ? empty : app, start));

  const times = visitors.map(() => []);
  for (let round = 0; round < 9; round += 1) {
    for (const [index, visitor] of visitors.entries()) {
      times[index].push(await visitor.visit());
      await visitor.rest();
    }
  }
  const packed = [];
  for (const visitor of visitors) {
    await visitor.visit();
    packed.push(await visitor.packedScript());
    await visitor.leave();
  }
  const middle = times.map((visits) => median(visits.slice(2)));
  return middle.map(
    (time, index) =>
      `${Math.round(time)} ms, ${(time / middle[0]).toFixed(1)} times the first; ${Math.round(packed[index] / 1000)} kB of packed script`,
  );
}

export const rows = Object.keys(starts).map((name, index) => ({
  name,
  run: async () => {
    measuring ??= measure();
    return (await measuring)[index];
  },
}));
