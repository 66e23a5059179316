// Opens the app in a browser that already has data, for the benchmarks.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { require as load } from 'tsx/cjs/api';
import { freePort, prepareBrowser } from './environment.mjs';
import { createAppHandler, serveApp } from './serveApp.mjs';

const loadModule = (path) => load(path, import.meta.url);

export const headingTarget = { selector: '[role=heading], h1', text: '.' };
const balanceTarget = { selector: '#root', text: '\\d\\.\\d{3}\\s₫' };
const createFinances = (transactions) =>
  loadModule('../testing/records.ts').aFinanceDocument({ transactions, until: new Date() });

/** The records of a user in device-only mode are stored in the browser. */
export const deviceOnly = (transactions) => ({
  target: balanceTarget,
  prepare: (page) =>
    loadModule('../e2e/openAppWithRecords.ts').fillDevice(page, createFinances(transactions)),
});

export const withAccount = (transactions) => ({
  target: balanceTarget,
  async serve(folder) {
    const server = await loadModule('../testing/server/startFakeServer.ts').startFakeServer({
      app: createAppHandler(folder),
    });
    const account = server.addAccount();
    server.fill(account, createFinances(transactions));
    return { address: server.address, stop: server.stop, account };
  },
  async prepare(page, { account }) {
    await loadModule('../e2e/testWithServer.ts').signIn(page, account);
    await page
      .getByText(/\d\.\d{3}\s₫/)
      .first()
      .waitFor();
    // Waits until all records are cached. The time depends on their number.
    await page.waitForTimeout(transactions / 4);
  },
});

async function startAppServer(folder) {
  const server = await serveApp(folder, await freePort());
  return { address: `http://localhost:${server.address().port}`, stop: () => server.close() };
}

/** Uses a browser profile on disk, as users do. In a private window, databases are several times slower. */
export async function openBenchBrowser(
  folder,
  { target, serve = startAppServer, prepare = async () => {}, args },
) {
  const server = await serve(folder);
  const profileFolder = mkdtempSync(join(tmpdir(), 'tandry-profile-'));
  const browser = await loadModule('@playwright/test').chromium.launchPersistentContext(profileFolder, {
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
    /** Returns the milliseconds until the target text is visible. Files are already in the browser's cache. */
    async openApp() {
      await page.goto('/', { waitUntil: 'commit' });
      const time = await page.evaluate(waitUntilShown, target);
      // Background work after the start must not slow down the next measurement.
      await page.waitForTimeout(1_500);
      return time;
    },
    async measureCompressedScript() {
      const paths = await page.evaluate(() =>
        Array.from(document.scripts, ({ src }) => src && new URL(src).pathname).filter(Boolean),
      );
      return paths.reduce((sum, path) => sum + gzipSync(readFileSync(join(folder, path))).length, 0);
    },
    showBlankPage: () => page.goto('about:blank'),
    async close() {
      await browser.close();
      await server.stop();
      rmSync(profileFolder, { recursive: true, force: true });
    },
  };
}

/** Runs in the page and checks every frame. Playwright would check less often. */
function waitUntilShown({ selector, text }) {
  return new Promise((resolve) => {
    const check = () => {
      // biome-ignore lint/performance/useDomNodeTextContent: unlike textContent, innerText leaves out hidden text
      const visibleText = document.querySelector(selector)?.innerText ?? '';
      if (new RegExp(text).test(visibleText)) resolve(performance.now());
      else requestAnimationFrame(check);
    };
    check();
  });
}

export const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
