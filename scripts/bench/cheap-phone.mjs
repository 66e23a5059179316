import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import {
  createDeviceOnlyBenchmark,
  createSignedInBenchmark,
  median,
  openBenchBrowser,
} from '../benchBrowser.mjs';
import { root } from '../environment.mjs';
import { sameOriginSettings } from '../serveApp.mjs';

/*
 * Measures common actions on a simulated slow phone. To compare two versions of the app, set the variable BEFORE to the
 * folder of the older version.
 */

const cpuSlowdown = 6;
const args = ['--js-flags=--no-opt --no-maglev --no-sparkplug --no-always-sparkplug'];
const roundCount = Number(process.env.ROUNDS ?? 5);
const appFolders = process.env.BEFORE ? [resolve(process.env.BEFORE), root] : [root];

const pressButton = (page, name) => page.getByRole('button', { name, exact: true }).click();

/** Each function performs an action and returns how long it took. */
const measuredActions = {
  async start({ openApp, page }) {
    const shownAfterMs = await openApp();
    // Waits longer, so that the time to prepare the other tabs is included.
    return { shownAfterMs, busyMs: await page.evaluate(measureBusyTime, { since: 0, quietMs: 3_000 }) };
  },
  async save({ page }, round) {
    await page.getByRole('tab', { name: 'Chi tiêu' }).click();
    await pressButton(page, 'Thêm giao dịch');
    await page.getByLabel('Số tiền giao dịch').fill('45000');
    await page.getByLabel('Nội dung giao dịch').fill(getTransactionTitle(round));
    return measureTap(page, 'Lưu giao dịch', getTransactionTitle(round));
  },
  async edit({ page }, round) {
    await page.getByRole('button', { name: getTransactionTitle(round) }).click();
    await pressButton(page, 'Sửa');
    await page.getByLabel('Số tiền giao dịch').fill('67000');
    return measureTap(page, 'Lưu thay đổi', '67.000');
  },
  async 'another month'({ page }) {
    await page.goBack();
    const [month, year] = [new Date().getMonth() || 12, new Date().getFullYear()];
    return measureTap(page, 'Tháng trước', `Tháng ${month}, ${month === 12 ? year - 1 : year}`);
  },
};

const getTransactionTitle = (round) => `Bánh mì số ${round}`;

async function measureTap(page, button, text) {
  await page.evaluate(measureBusyTime, { since: 0 });
  const tapResult = page.evaluate(waitForTapResult, text);
  await pressButton(page, button);
  const { tappedAt, shownAt } = await tapResult;
  return {
    shownAfterMs: shownAt - tappedAt,
    busyMs: await page.evaluate(measureBusyTime, { since: tappedAt }),
  };
}

/** Returns the time of the next tap, and the time when the text appears. Runs in the browser. */
function waitForTapResult(text) {
  return new Promise((resolve) => {
    const onTap = ({ timeStamp: tappedAt }) => {
      const checkText = () => {
        // biome-ignore lint/performance/useDomNodeTextContent: unlike textContent, innerText leaves out hidden text
        if (document.body.innerText.includes(text)) resolve({ tappedAt, shownAt: performance.now() });
        else requestAnimationFrame(checkText);
      };
      checkText();
    };
    addEventListener('click', onTap, { capture: true, once: true });
  });
}

/** Returns how long the browser was busy. Runs in the browser. */
function measureBusyTime({ since, quietMs = 1_000 }) {
  return new Promise((resolve) => {
    let busyMs = 0;
    let lastBusyAt = performance.now();
    const observer = new PerformanceObserver((list) => {
      for (const { startTime, duration } of list.getEntries()) {
        if (startTime + duration <= since) continue;
        busyMs += duration;
        lastBusyAt = Math.max(lastBusyAt, startTime + duration);
      }
    });
    observer.observe({ type: 'longtask', buffered: true });
    const checkText = () => {
      if (performance.now() - lastBusyAt < quietMs) return setTimeout(checkText, 50);
      observer.disconnect();
      resolve(busyMs);
    };
    checkText();
  });
}

const actionNames = Object.keys(measuredActions);
const testCases = [
  { label: '100 transactions', options: createDeviceOnlyBenchmark(100), actionNames },
  { label: '10,000 transactions', options: createDeviceOnlyBenchmark(10_000), actionNames },
  {
    label: '10,000 transactions, signed in',
    options: createSignedInBenchmark(10_000),
    actionNames: ['start'],
  },
];
let pendingMeasurement = null;

/** Measures all cases in turn, so that other programs slow them equally. */
async function measureAllCases() {
  const benchBrowsers = [];
  for (const folder of appFolders) {
    const { buildWeb } = await import(pathToFileURL(join(folder, 'scripts/buildWeb.mjs')).href);
    const app = await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...sameOriginSettings });
    for (const { label, options, actionNames: caseActions } of testCases) {
      const benchBrowser = await openBenchBrowser(app, { ...options, args });
      const devtoolsSession = await benchBrowser.page.context().newCDPSession(benchBrowser.page);
      await devtoolsSession.send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown });
      const versionLabel = folder === root ? '' : `, ${folder}`;
      benchBrowsers.push({
        ...benchBrowser,
        label: label + versionLabel,
        times: new Map(caseActions.map((action) => [action, []])),
      });
    }
  }
  for (let round = 0; round < roundCount; round += 1) {
    for (const benchBrowser of benchBrowsers) {
      for (const [action, times] of benchBrowser.times)
        times.push(await measuredActions[action](benchBrowser, round));
      await benchBrowser.showBlankPage();
    }
  }
  for (const { close } of benchBrowsers) await close();
  return benchBrowsers;
}

const getMedian = (times, field) => Math.round(median(times.map((time) => time[field])));

export const benchmarks = actionNames.map((action) => ({
  name: action,
  run: async () => {
    pendingMeasurement ??= measureAllCases();
    return (await pendingMeasurement)
      .filter(({ times }) => times.has(action))
      .map(({ label, times }) => {
        const actionTimes = times.get(action);
        return `\n    ${label}: shown after ${getMedian(actionTimes, 'shownAfterMs')} ms, busy for ${getMedian(actionTimes, 'busyMs')} ms`;
      })
      .join('');
  },
}));
