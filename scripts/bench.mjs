// Prints figures and judges nothing. `npm run bench -- receipts` runs the rows of scripts/bench/receipts.ts alone.
import { existsSync, readdirSync } from 'node:fs';
import { join, parse } from 'node:path';
import { pathToFileURL } from 'node:url';
import { main, preparePackages, root, Trouble } from './environment.mjs';

/** Rows run in Node with the test versions of the platform, and at the speed of a production build. */
async function load(subject) {
  const plain = join(root, 'scripts/bench', `${subject}.mjs`);
  if (existsSync(plain)) return (await import(pathToFileURL(plain).href)).rows;

  const { build } = await import('esbuild');
  // Beside the packages, which it imports.
  const outfile = join(root, 'node_modules/.cache/bench', `${subject}.cjs`);
  const platform = {
    name: 'platform',
    setup({ onResolve }) {
      onResolve({ filter: /^@\/src\/platform\// }, ({ path }) => {
        const name = path.slice('@/src/platform/'.length);
        const test = join(root, 'testing/platform', `${name}.ts`);
        return { path: existsSync(test) ? test : join(root, 'src/platform', `${name}.ts`) };
      });
    },
  };
  await build({
    entryPoints: [join(root, 'scripts/bench', `${subject}.ts`)],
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
  // React, too, is several times slower while it is developed with.
  process.env.NODE_ENV = 'production';
  const all = readdirSync(join(root, 'scripts/bench')).map((file) => parse(file).name);
  const wanted = process.argv.slice(2);
  const unknown = wanted.find((name) => !all.includes(name));
  if (unknown) throw new Trouble(`"${unknown}" is never measured, but these are: ${all.join(', ')}.`);
  for (const subject of wanted.length > 0 ? wanted : all) {
    console.log(`\n${subject}`);
    for (const { name, run } of await load(subject)) console.log(`  ${name.padEnd(64)} ${await run()}`);
  }
});
// Databases, browsers and servers may still be open.
process.exit();
