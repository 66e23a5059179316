import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { median, onDevice, openVisitor, signedIn } from '../benchBrowser.mjs';
import { root } from '../environment.mjs';
import { ownServerSettings } from '../serveApp.mjs';

/*
 * What people do ten times a day, as a cheap phone feels it: slowed down six times, and with an engine that compiles
 * nothing while it runs. `BEFORE=<another checkout>` measures that one's app too, in the same minutes.
 */

const slowness = 6;
const args = ['--js-flags=--no-opt --no-maglev --no-sparkplug --no-always-sparkplug'];
const rounds = Number(process.env.ROUNDS ?? 5);
const checkouts = process.env.BEFORE ? [resolve(process.env.BEFORE), root] : [root];

const press = (page, name) => page.getByRole('button', { name, exact: true }).click();

/** One visit, from home on. Each step gives when it showed its end, and how long it kept the phone busy in all. */
const steps = {
  async start({ visit, page }) {
    const shown = await visit();
    // The other tab pages are made ready when home has come to rest.
    return { shown, busy: await page.evaluate(busyUntilRest, { since: 0, quiet: 3_000 }) };
  },
  async save({ page }, round) {
    await page.getByRole('tab', { name: 'Chi tiêu' }).click();
    await press(page, 'Thêm giao dịch');
    await page.getByLabel('Số tiền giao dịch').fill('45000');
    await page.getByLabel('Nội dung giao dịch').fill(titleOf(round));
    return timed(page, 'Lưu giao dịch', titleOf(round));
  },
  async edit({ page }, round) {
    await page.getByRole('button', { name: titleOf(round) }).click();
    await press(page, 'Sửa');
    await page.getByLabel('Số tiền giao dịch').fill('67000');
    return timed(page, 'Lưu thay đổi', '67.000');
  },
  async 'another month'({ page }) {
    await page.goBack();
    const [month, year] = [new Date().getMonth() || 12, new Date().getFullYear()];
    return timed(page, 'Tháng trước', `Tháng ${month}, ${month === 12 ? year - 1 : year}`);
  },
};

const titleOf = (round) => `Bánh mì số ${round}`;

async function timed(page, button, text) {
  await page.evaluate(busyUntilRest, { since: 0 });
  const end = page.evaluate(endOfTap, text);
  await press(page, button);
  const { tapped, shown } = await end;
  return { shown: shown - tapped, busy: await page.evaluate(busyUntilRest, { since: tapped }) };
}

/** Runs in the page. */
function endOfTap(text) {
  return new Promise((resolve) => {
    const begin = ({ timeStamp: tapped }) => {
      const look = () => {
        // biome-ignore lint/performance/useDomNodeTextContent: what is covered is not shown
        if (document.body.innerText.includes(text)) resolve({ tapped, shown: performance.now() });
        else requestAnimationFrame(look);
      };
      look();
    };
    addEventListener('click', begin, { capture: true, once: true });
  });
}

/** Runs in the page: all that keeps its thread for longer than 50 ms, until nothing does so any more. */
function busyUntilRest({ since, quiet = 1_000 }) {
  return new Promise((resolve) => {
    let busy = 0;
    let last = performance.now();
    const observer = new PerformanceObserver((list) => {
      for (const { startTime, duration } of list.getEntries()) {
        if (startTime + duration <= since) continue;
        busy += duration;
        last = Math.max(last, startTime + duration);
      }
    });
    observer.observe({ type: 'longtask', buffered: true });
    const look = () => {
      if (performance.now() - last < quiet) return setTimeout(look, 50);
      observer.disconnect();
      resolve(busy);
    };
    look();
  });
}

const daily = Object.keys(steps);
const people = [
  { who: '100 entries', kept: onDevice(100), does: daily },
  { who: '10,000 entries', kept: onDevice(10_000), does: daily },
  { who: '10,000 entries of an account', kept: signedIn(10_000), does: ['start'] },
];
let measuring = null;

/** All take turns: on a machine with other work, only times of the same minutes can be compared. */
async function measure() {
  const visitors = [];
  for (const folder of checkouts) {
    const { buildWeb } = await import(pathToFileURL(join(folder, 'scripts/buildWeb.mjs')).href);
    const app = await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...ownServerSettings });
    for (const { who, kept, does } of people) {
      const visitor = await openVisitor(app, { ...kept, args });
      const devtools = await visitor.page.context().newCDPSession(visitor.page);
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
      const version = folder === root ? '' : `, ${folder}`;
      visitors.push({ ...visitor, who: who + version, times: new Map(does.map((step) => [step, []])) });
    }
  }
  for (let round = 0; round < rounds; round += 1) {
    for (const visitor of visitors) {
      for (const [step, times] of visitor.times) times.push(await steps[step](visitor, round));
      await visitor.rest();
    }
  }
  for (const { leave } of visitors) await leave();
  return visitors;
}

const middle = (times, kind) => Math.round(median(times.map((time) => time[kind])));

export const rows = daily.map((step) => ({
  name: step,
  run: async () => {
    measuring ??= measure();
    return (await measuring)
      .filter(({ times }) => times.has(step))
      .map(({ who, times }) => {
        const taken = times.get(step);
        return `\n    ${who}: shown after ${middle(taken, 'shown')} ms, busy for ${middle(taken, 'busy')} ms`;
      })
      .join('');
  },
}));
