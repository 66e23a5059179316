// Prints measurements. There are no limits, so it never fails. `npm run bench -- receipts` runs only
// scripts/bench/receipts.ts.
import { existsSync, readdirSync } from 'node:fs';
import { join, parse } from 'node:path';
import { pathToFileURL } from 'node:url';
import { main, preparePackages, root, UserError } from './environment.mjs';

/**
 * Loads a benchmark. TypeScript files are bundled with the test versions of the platform modules and without
 * development checks.
 */
async function loadRows(benchmark) {
  const scriptFile = join(root, 'scripts/bench', `${benchmark}.mjs`);
  if (existsSync(scriptFile)) return (await import(pathToFileURL(scriptFile).href)).rows;

  const { build } = await import('esbuild');
  // The bundle imports packages, so it must be inside node_modules.
  const outfile = join(root, 'node_modules/.cache/bench', `${benchmark}.cjs`);
  const platform = {
    name: 'platform',
    setup({ onResolve }) {
      onResolve({ filter: /^@\/src\/platform\// }, ({ path }) => {
        const name = path.slice('@/src/platform/'.length);
        const testVersion = join(root, 'testing/platform', `${name}.ts`);
        return { path: existsSync(testVersion) ? testVersion : join(root, 'src/platform', `${name}.ts`) };
      });
    },
  };
  await build({
    entryPoints: [join(root, 'scripts/bench', `${benchmark}.ts`)],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'cjs',
    packages: 'external',
    jsx: 'automatic',
    define: { __DEV__: 'false' },
    plugins: [platform],
    logLevel: 'error',
  });
  return (await import(pathToFileURL(outfile).href)).rows;
}

await main(async () => {
  await preparePackages();
  // React is several times slower in development mode.
  process.env.NODE_ENV = 'production';
  const benchmarks = readdirSync(join(root, 'scripts/bench')).map((file) => parse(file).name);
  const requested = process.argv.slice(2);
  const unknown = requested.find((name) => !benchmarks.includes(name));
  if (unknown)
    throw new UserError(`There is no benchmark "${unknown}". Choose from: ${benchmarks.join(', ')}.`);
  for (const benchmark of requested.length > 0 ? requested : benchmarks) {
    console.log(`\n${benchmark}`);
    for (const { name, run } of await loadRows(benchmark)) console.log(`  ${name.padEnd(64)} ${await run()}`);
  }
});
// Open databases, browsers or servers would keep the process running.
process.exit();
