// Runs all checks. The stages run one after another, the checks of a stage at the same time.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { checkAndroidProject } from './checkAndroidProject.mjs';
import {
  main,
  makeFolder,
  prepareBrowser,
  preparePackages,
  run,
  tool,
  UserError,
  workFolder,
} from './environment.mjs';

const quiet = { quiet: true };
const count = { passed: 0, failed: 0 };

const types = () =>
  run(tool('tsc'), ['--noEmit', '--tsBuildInfoFile', join(workFolder, 'types.tsbuildinfo')], quiet);
const lint = () => run(tool('biome'), ['ci', '.'], quiet);
const layers = () => run(tool('depcruise'), ['src', '--config'], quiet);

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

async function runAndCountTests(report, runTests) {
  const file = join(workFolder, report);
  rmSync(file, { force: true });
  // Tests can time out on a busy machine, so they are retried. Playwright reports them as flaky if a retry passes.
  const result = await runTests(['--retries=2'], quiet);
  if (existsSync(file)) {
    const { expected, unexpected, flaky } = JSON.parse(readFileSync(file, 'utf8')).stats;
    count.passed += expected + flaky;
    if (flaky > 0) console.log(`${flaky} end-to-end tests passed only after a retry. See ${file}`);
    count.failed += unexpected;
  }
  return result;
}

const e2eTests = async () => runAndCountTests('e2e.json', (await import('./e2e.mjs')).runE2eTests);

/** Builds the Android bundle, compiles it to bytecode, and tests it. */
async function androidTests() {
  const { buildAndroidBundle, compileBytecode, runAndroidTests } = await import('./phone.mjs');
  const build = await buildAndroidBundle();
  if (build.code !== 0) return build;
  const results = await Promise.all([
    compileBytecode(),
    runAndCountTests('android-tests.json', runAndroidTests),
  ]);
  return results.find(({ code }) => code !== 0) ?? build;
}

async function runStage(checks) {
  const startedAt = Date.now();
  const results = await Promise.all(
    Object.entries(checks).map(async ([name, check]) => {
      const result = await check();
      const seconds = ((Date.now() - startedAt) / 1000).toFixed(0);
      console.log(`${result.code === 0 ? 'passed' : 'FAILED'}  ${name} (${seconds} s)`);
      return { name, ...result };
    }),
  );
  const failed = results.filter(({ code }) => code !== 0);
  if (failed.length === 0) return;
  for (const { name, output } of failed) console.log(`\n──── ${name}\n${output.trim()}\n`);
  throw new UserError(`Stopped: ${failed.map(({ name }) => name).join(' and ')} failed.`);
}

await main(async () => {
  try {
    await preparePackages();
    prepareBrowser();
    makeFolder();
    await runStage({ types, linter: lint, layers });
    await runStage({ 'unit tests': unitTests, 'Android configuration': checkAndroidProject });
    await runStage({
      'end-to-end tests of the Android bundle': androidTests,
      'end-to-end tests in the browser': e2eTests,
    });
  } catch (error) {
    count.failed = Math.max(count.failed, 1);
    throw error;
  } finally {
    // This must be the last line of the output, also after an error, because other tools read it.
    process.once('exit', () => console.log(`${count.passed} passed, ${count.failed} failed`));
  }
});
