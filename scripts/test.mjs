// Runs all tests and checks of the project.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { checkAndroidProject } from './checkAndroidProject.mjs';
import {
  getToolPath,
  main,
  makeFolder,
  prepareBrowser,
  preparePackages,
  run,
  UserError,
  workFolder,
} from './environment.mjs';

const quietOption = { quiet: true };
const testCounts = { passed: 0, failed: 0 };

const checkTypes = () =>
  run(
    getToolPath('tsc'),
    ['--noEmit', '--tsBuildInfoFile', join(workFolder, 'types.tsbuildinfo')],
    quietOption,
  );
const runLinter = () => run(getToolPath('biome'), ['ci', '.'], quietOption);
const checkLayers = () => run(getToolPath('depcruise'), ['src', '--config'], quietOption);

async function runUnitTests() {
  const reportFile = join(workFolder, 'unit.json');
  const result = await run(
    getToolPath('jest'),
    ['--ci', '--maxWorkers=75%', '--json', '--outputFile', reportFile],
    quietOption,
  );
  if (existsSync(reportFile)) {
    const { numPassedTests, numFailedTests, numFailedTestSuites } = JSON.parse(
      readFileSync(reportFile, 'utf8'),
    );
    testCounts.passed += numPassedTests;
    testCounts.failed += Math.max(numFailedTests, numFailedTestSuites);
  }
  return result;
}

async function runAndCountTests(reportName, runTests) {
  const reportFile = join(workFolder, reportName);
  rmSync(reportFile, { force: true });
  // Repeats failed tests, because tests can time out on a busy machine.
  const result = await runTests(['--retries=2'], quietOption);
  if (existsSync(reportFile)) {
    const { expected, unexpected, flaky } = JSON.parse(readFileSync(reportFile, 'utf8')).stats;
    testCounts.passed += expected + flaky;
    if (flaky > 0) console.log(`${flaky} end-to-end tests passed only after a retry. See ${reportFile}`);
    testCounts.failed += unexpected;
  }
  return result;
}

const runBrowserTests = async () => runAndCountTests('e2e.json', (await import('./e2e.mjs')).runE2eTests);

/** Builds the Android bundle, compiles it to bytecode, and tests it. */
async function runAndroidBundleTests() {
  const { buildAndroidBundle, compileBytecode, runAndroidTests } = await import('./phone.mjs');
  const buildResult = await buildAndroidBundle();
  if (buildResult.code !== 0) return buildResult;
  const results = await Promise.all([
    compileBytecode(),
    runAndCountTests('android-tests.json', runAndroidTests),
  ]);
  return results.find(({ code }) => code !== 0) ?? buildResult;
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
  const failedChecks = results.filter(({ code }) => code !== 0);
  if (failedChecks.length === 0) return;
  for (const { name, output } of failedChecks) console.log(`\n──── ${name}\n${output.trim()}\n`);
  throw new UserError(`Stopped: ${failedChecks.map(({ name }) => name).join(' and ')} failed.`);
}

await main(async () => {
  try {
    await preparePackages();
    prepareBrowser();
    makeFolder();
    await runStage({ types: checkTypes, linter: runLinter, layers: checkLayers });
    await runStage({ 'unit tests': runUnitTests, 'Android configuration': checkAndroidProject });
    await runStage({
      'end-to-end tests of the Android bundle': runAndroidBundleTests,
      'end-to-end tests in the browser': runBrowserTests,
    });
  } catch (error) {
    testCounts.failed = Math.max(testCounts.failed, 1);
    throw error;
  } finally {
    // Always prints the number of tests in the last line, because other tools read it.
    process.once('exit', () => console.log(`${testCounts.passed} passed, ${testCounts.failed} failed`));
  }
});
