// The whole check, as it runs before anything lands. Stages run one after another, their parts side by side.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { checkAndroidProject } from './checkAndroidProject.mjs';
import {
  main,
  makeFolder,
  prepareBrowser,
  preparePackages,
  run,
  Trouble,
  tool,
  workFolder,
} from './environment.mjs';

const quiet = { quiet: true };
const count = { passed: 0, failed: 0 };

const types = () =>
  run(tool('tsc'), ['--noEmit', '--tsBuildInfoFile', join(workFolder, 'types.tsbuildinfo')], quiet);
const lint = () => run(tool('biome'), ['ci', '.'], quiet);
const floors = () => run(tool('depcruise'), ['src', '--config'], quiet);

async function unitTests() {
  const report = join(workFolder, 'unit.json');
  const result = await run(
    tool('jest'),
    ['--ci', '--maxWorkers=75%', '--json', '--outputFile', report],
    quiet,
  );
  if (existsSync(report)) {
    const { numPassedTests, numFailedTests, numFailedTestSuites } = JSON.parse(readFileSync(report, 'utf8'));
    count.passed += numPassedTests;
    count.failed += Math.max(numFailedTests, numFailedTestSuites);
  }
  return result;
}

async function countJourneys(report, play) {
  const file = join(workFolder, report);
  rmSync(file, { force: true });
  // A journey that only a crowded machine held up gets another try; the report calls it flaky.
  const result = await play(['--retries=2'], quiet);
  if (existsSync(file)) {
    const { expected, unexpected, flaky } = JSON.parse(readFileSync(file, 'utf8')).stats;
    count.passed += expected + flaky;
    if (flaky > 0) console.log(`${flaky} of the journeys passed only at another try: see ${file}`);
    count.failed += unexpected;
  }
  return result;
}

const journeys = async () => countJourneys('journeys.json', (await import('./e2e.mjs')).runJourneys);

/** The bundle for phones is written, translated for their engine, and played. */
async function androidBundle() {
  const { bundleForPhones, translateForPhones, playOnPhone } = await import('./phone.mjs');
  const written = await bundleForPhones();
  if (written.code !== 0) return written;
  const results = await Promise.all([translateForPhones(), countJourneys('phones.json', playOnPhone)]);
  return results.find(({ code }) => code !== 0) ?? written;
}

async function stage(parts) {
  const started = Date.now();
  const results = await Promise.all(
    Object.entries(parts).map(async ([name, part]) => {
      const result = await part();
      const seconds = ((Date.now() - started) / 1000).toFixed(0);
      console.log(`${result.code === 0 ? 'passed' : 'FAILED'}  ${name} (${seconds} s)`);
      return { name, ...result };
    }),
  );
  const failed = results.filter(({ code }) => code !== 0);
  if (failed.length === 0) return;
  for (const { name, output } of failed) console.log(`\n──── ${name}\n${output.trim()}\n`);
  throw new Trouble(`Stopped: ${failed.map(({ name }) => name).join(' and ')} failed.`);
}

await main(async () => {
  try {
    await preparePackages();
    prepareBrowser();
    makeFolder();
    await stage({ types, linter: lint, floors });
    await stage({ 'unit tests': unitTests, 'Android configuration': checkAndroidProject });
    await stage({ 'Android bundle and journeys in it': androidBundle, 'journeys in the browser': journeys });
  } catch (error) {
    count.failed = Math.max(count.failed, 1);
    throw error;
  } finally {
    // Last on its own, whatever happened before: whoever runs this reads that line.
    process.once('exit', () => console.log(`${count.passed} passed, ${count.failed} failed`));
  }
});
