// Measures the speed of the app. `npm run bench -- receipts` runs only the benchmarks in scripts/bench/receipts.ts.
import { existsSync, readdirSync } from 'node:fs';
import { join, parse } from 'node:path';
import { pathToFileURL } from 'node:url';
import { main, preparePackages, root, UserError } from './environment.mjs';

/** Loads the benchmarks from a file in scripts/bench. */
async function loadBenchmarks(group) {
  const scriptFile = join(root, 'scripts/bench', `${group}.mjs`);
  if (existsSync(scriptFile)) return (await import(pathToFileURL(scriptFile).href)).benchmarks;

  const { build } = await import('esbuild');
  // Node finds the imported packages only if this file is inside node_modules.
  const bundleFile = join(root, 'node_modules/.cache/bench', `${group}.cjs`);
  const testPlatformPlugin = {
    name: 'platform',
    setup({ onResolve }) {
      onResolve({ filter: /^@\/src\/platform\// }, ({ path }) => {
        const moduleName = path.slice('@/src/platform/'.length);
        const testPlatformFile = join(root, 'testing/platform', `${moduleName}.ts`);
        return {
          path: existsSync(testPlatformFile)
            ? testPlatformFile
            : join(root, 'src/platform', `${moduleName}.ts`),
        };
      });
    },
  };
  await build({
    entryPoints: [join(root, 'scripts/bench', `${group}.ts`)],
    outfile: bundleFile,
    bundle: true,
    platform: 'node',
    format: 'cjs',
    packages: 'external',
    jsx: 'automatic',
    define: { __DEV__: 'false' },
    plugins: [testPlatformPlugin],
    logLevel: 'error',
  });
  return (await import(pathToFileURL(bundleFile).href)).benchmarks;
}

await main(async () => {
  await preparePackages();
  // React is several times faster in production mode.
  process.env.NODE_ENV = 'production';
  const benchmarkGroups = readdirSync(join(root, 'scripts/bench')).map((file) => parse(file).name);
  const requestedGroups = process.argv.slice(2);
  const unknownGroup = requestedGroups.find((name) => !benchmarkGroups.includes(name));
  if (unknownGroup)
    throw new UserError(
      `There is no benchmark "${unknownGroup}". Choose from: ${benchmarkGroups.join(', ')}.`,
    );
  for (const group of requestedGroups.length > 0 ? requestedGroups : benchmarkGroups) {
    console.log(`\n${group}`);
    for (const { name, run } of await loadBenchmarks(group))
      console.log(`  ${name.padEnd(64)} ${await run()}`);
  }
});
// Ends the process even if databases, browsers or servers are still open.
process.exit();
