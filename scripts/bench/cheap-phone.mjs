import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { deviceOnly, median, openBenchBrowser, withAccount } from '../benchBrowser.mjs';
import { root } from '../environment.mjs';
import { sameServerSettings } from '../serveApp.mjs';

/*
 * Measures frequent actions on a simulated cheap phone: the CPU is slowed down, and JavaScript isn't compiled to
 * machine code. `BEFORE=<another checkout>` also measures the app of that checkout, for comparison.
 */

const cpuSlowdown = 6;
const args = ['--js-flags=--no-opt --no-maglev --no-sparkplug --no-always-sparkplug'];
const rounds = Number(process.env.ROUNDS ?? 5);
const checkouts = process.env.BEFORE ? [resolve(process.env.BEFORE), root] : [root];

const pressButton = (page, name) => page.getByRole('button', { name, exact: true }).click();

/** Each step returns how long it took until the result was visible, and how long the page's main thread was busy. */
const steps = {
  async start({ openApp, page }) {
    const shownAfterMs = await openApp();
    // The app prepares the other tabs when the home screen is idle. That is measured too.
    return { shownAfterMs, busyMs: await page.evaluate(measureBusyTime, { since: 0, quietMs: 3_000 }) };
  },
  async save({ page }, round) {
    await page.getByRole('tab', { name: 'Chi tiêu' }).click();
    await pressButton(page, 'Thêm giao dịch');
    await page.getByLabel('Số tiền giao dịch').fill('45000');
    await page.getByLabel('Nội dung giao dịch').fill(titleOf(round));
    return measureTap(page, 'Lưu giao dịch', titleOf(round));
  },
  async edit({ page }, round) {
    await page.getByRole('button', { name: titleOf(round) }).click();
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

const titleOf = (round) => `Bánh mì số ${round}`;

async function measureTap(page, button, text) {
  await page.evaluate(measureBusyTime, { since: 0 });
  const result = page.evaluate(waitForTapResult, text);
  await pressButton(page, button);
  const { tappedAt, shownAt } = await result;
  return {
    shownAfterMs: shownAt - tappedAt,
    busyMs: await page.evaluate(measureBusyTime, { since: tappedAt }),
  };
}

/** Runs in the page. Returns the times of the next tap and of the first frame that shows the text. */
function waitForTapResult(text) {
  return new Promise((resolve) => {
    const onTap = ({ timeStamp: tappedAt }) => {
      const check = () => {
        // biome-ignore lint/performance/useDomNodeTextContent: unlike textContent, innerText leaves out hidden text
        if (document.body.innerText.includes(text)) resolve({ tappedAt, shownAt: performance.now() });
        else requestAnimationFrame(check);
      };
      check();
    };
    addEventListener('click', onTap, { capture: true, once: true });
  });
}

/** Runs in the page. Adds up all tasks longer than 50 ms, until there are none for `quietMs`. */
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
    const check = () => {
      if (performance.now() - lastBusyAt < quietMs) return setTimeout(check, 50);
      observer.disconnect();
      resolve(busyMs);
    };
    check();
  });
}

const stepNames = Object.keys(steps);
const testCases = [
  { label: '100 transactions', options: deviceOnly(100), stepNames },
  { label: '10,000 transactions', options: deviceOnly(10_000), stepNames },
  { label: '10,000 transactions, signed in', options: withAccount(10_000), stepNames: ['start'] },
];
let measurement = null;

/** All cases are measured in turns, so that other work on the machine affects them equally. */
async function measure() {
  const sessions = [];
  for (const folder of checkouts) {
    const { buildWeb } = await import(pathToFileURL(join(folder, 'scripts/buildWeb.mjs')).href);
    const app = await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...sameServerSettings });
    for (const { label, options, stepNames: caseSteps } of testCases) {
      const session = await openBenchBrowser(app, { ...options, args });
      const devtools = await session.page.context().newCDPSession(session.page);
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown });
      const version = folder === root ? '' : `, ${folder}`;
      sessions.push({
        ...session,
        label: label + version,
        times: new Map(caseSteps.map((step) => [step, []])),
      });
    }
  }
  for (let round = 0; round < rounds; round += 1) {
    for (const session of sessions) {
      for (const [step, times] of session.times) times.push(await steps[step](session, round));
      await session.showBlankPage();
    }
  }
  for (const { close } of sessions) await close();
  return sessions;
}

const medianOf = (times, field) => Math.round(median(times.map((time) => time[field])));

export const rows = stepNames.map((step) => ({
  name: step,
  run: async () => {
    measurement ??= measure();
    return (await measurement)
      .filter(({ times }) => times.has(step))
      .map(({ label, times }) => {
        const stepTimes = times.get(step);
        return `\n    ${label}: shown after ${medianOf(stepTimes, 'shownAfterMs')} ms, busy for ${medianOf(stepTimes, 'busyMs')} ms`;
      })
      .join('');
  },
}));
