// For benchmarks: opens the app in a browser that already contains user data.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { require as load } from 'tsx/cjs/api';
import { findFreePort, prepareBrowser } from './environment.mjs';
import { createAppHandler, serveApp } from './serveApp.mjs';

const loadModule = (path) => load(path, import.meta.url);

export const headingToWaitFor = { selector: '[role=heading], h1', text: '.' };
const balanceToWaitFor = { selector: '#root', text: '\\d\\.\\d{3}\\s₫' };
const createFinances = (transactions) =>
  loadModule('../testing/records.ts').aFinanceDocument({ transactions, until: new Date() });

/** Creates a benchmark for the device-only mode, with the given transactions. */
export const createDeviceOnlyBenchmark = (transactions) => ({
  target: balanceToWaitFor,
  prepare: (page) =>
    loadModule('../e2e/openAppWithRecords.ts').openAppWithRecords(page, createFinances(transactions)),
});

export const createSignedInBenchmark = (transactions) => ({
  target: balanceToWaitFor,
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
    // Gives the app time to store all records. More records need more time.
    await page.waitForTimeout(transactions / 4);
  },
});

async function startAppServer(folder) {
  const server = await serveApp(folder, await findFreePort());
  return { address: `http://localhost:${server.address().port}`, stop: () => server.close() };
}

/** Opens a browser that stores its data on disk, because databases are much slower in a private window. */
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
    /** Opens the app. Returns the number of milliseconds until the target text is visible. */
    async openApp() {
      await page.goto('/', { waitUntil: 'commit' });
      const shownAfterMs = await page.evaluate(waitUntilShown, target);
      // Gives the app time to finish its background work.
      await page.waitForTimeout(1_500);
      return shownAfterMs;
    },
    async measureCompressedScript() {
      const scriptPaths = await page.evaluate(() =>
        Array.from(document.scripts, ({ src }) => src && new URL(src).pathname).filter(Boolean),
      );
      return scriptPaths.reduce((sum, path) => sum + gzipSync(readFileSync(join(folder, path))).length, 0);
    },
    showBlankPage: () => page.goto('about:blank'),
    async close() {
      await browser.close();
      await server.stop();
      rmSync(profileFolder, { recursive: true, force: true });
    },
  };
}

/** Waits until the text is visible. Runs in the browser. */
function waitUntilShown({ selector, text }) {
  return new Promise((resolve) => {
    const checkText = () => {
      // biome-ignore lint/performance/useDomNodeTextContent: unlike textContent, innerText leaves out hidden text
      const visibleText = document.querySelector(selector)?.innerText ?? '';
      if (new RegExp(text).test(visibleText)) resolve(performance.now());
      else requestAnimationFrame(checkText);
    };
    checkText();
  });
}

export const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
