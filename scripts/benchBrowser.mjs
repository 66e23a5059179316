// People who come back to the app in a browser with what they have recorded, for the rows of `npm run bench`.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { require as load } from 'tsx/cjs/api';
import { freePort, prepareBrowser } from './environment.mjs';
import { appFiles, serveApp } from './serveApp.mjs';

const from = (path) => load(path, import.meta.url);

export const heading = { selector: '[role=heading], h1', text: '.' };
const balance = { selector: '#root', text: '\\d\\.\\d{3}\\s₫' };
const life = (transactions) =>
  from('../testing/records.ts').aFinanceDocument({ transactions, until: new Date() });

/** Everything that is kept for a person without an account lies on the device. */
export const onDevice = (transactions) => ({
  sought: balance,
  prepare: (page) => from('../e2e/fillDevice.ts').fillDevice(page, life(transactions)),
});

export const signedIn = (transactions) => ({
  sought: balance,
  async serve(folder) {
    const server = await from('../testing/server/startFakeServer.ts').startFakeServer({
      app: appFiles(folder),
    });
    const account = server.addAccount();
    server.fill(account, life(transactions));
    return { address: server.address, stop: server.stop, account };
  },
  async prepare(page, { account }) {
    await from('../e2e/testWithServer.ts').signIn(page, account);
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
export async function openVisitor(folder, { sought, serve = serveFiles, prepare = async () => {}, args }) {
  const server = await serve(folder);
  const profile = mkdtempSync(join(tmpdir(), 'tandry-profile-'));
  const browser = await from('@playwright/test').chromium.launchPersistentContext(profile, {
    executablePath: prepareBrowser().CHROMIUM,
    args,
    viewport: { width: 412, height: 892 },
    locale: 'vi-VN',
    baseURL: server.address,
    ignoreHTTPSErrors: true,
  });
  const page = await browser.newPage();
  await prepare(page, server);
  return {
    page,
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

export const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
