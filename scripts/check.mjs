// A quick check during development: types, code style, forbidden imports, and the unit tests of changed files.
import { getToolPath, main, makeFolder, preparePackages, run } from './environment.mjs';

await main(async () => {
  await preparePackages();
  makeFolder();
  const quietOption = { quiet: true };
  const results = await Promise.all([
    run(getToolPath('tsc'), ['--noEmit'], quietOption),
    run(getToolPath('biome'), ['check', '.'], quietOption),
    run(getToolPath('depcruise'), ['src', '--config'], quietOption),
    run(getToolPath('jest'), ['--onlyChanged', '--passWithNoTests', '--maxWorkers=50%'], quietOption),
  ]);
  const failedChecks = results.filter(({ code }) => code !== 0);
  for (const { output } of failedChecks) console.log(output.trim(), '\n');
  console.log(
    failedChecks.length === 0
      ? 'All checks passed.'
      : `${failedChecks.length} of ${results.length} checks failed.`,
  );
  return failedChecks.length;
});
