// Journeys in the very bundle that goes onto phones, played in Node. Arguments go to Playwright: `npm run phone -- -g lock`.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  expoEnvironment,
  main,
  makeFolder,
  preparePackages,
  root,
  run,
  tool,
  workFolder,
} from './environment.mjs';
import { ownServerSettings } from './serveApp.mjs';

const quiet = { quiet: true };
const folder = join(workFolder, 'android-bundle');
const bundle = join(folder, 'app.js');

/** Node and TypeScript know these. The phone's engine doesn't, and nothing else would tell before somebody meets it. */
const unknownToPhones = /\.toSorted\(|\b(?:Object|Map)\.groupBy\(|\bArray\.fromAsync\(/g;

/** Writes the bundle as Gradle does. */
export async function bundleForPhones() {
  makeFolder('android-bundle');
  const options = {
    platform: 'android',
    dev: 'false',
    minify: 'false',
    'entry-file': join(root, 'node_modules/expo-router/entry.js'),
    'bundle-output': bundle,
  };
  const written = await run(
    tool('expo'),
    ['export:embed', ...Object.entries(options).flatMap(([name, value]) => [`--${name}`, value])],
    // Metro's cache would bring back the settings of another build.
    { ...quiet, env: { ...expoEnvironment, ...ownServerSettings, TMPDIR: makeFolder('metro', 'android') } },
  );
  if (written.code !== 0) return written;
  const unknown = readFileSync(bundle, 'utf8').match(unknownToPhones);
  return unknown ? { code: 1, output: `The phone's engine doesn't know ${unknown.join(', ')}` } : written;
}

/** The phone's engine takes bytecode; its compiler refuses what it can't run, such as some regular expressions. */
export function translateForPhones() {
  const system = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform];
  const compiler = join(root, 'node_modules/hermes-compiler/hermesc', system, 'hermesc');
  return run(compiler, ['-w', '-O', '-emit-binary', '-out', `${bundle}.hbc`, bundle], quiet);
}

export async function playOnPhone(args = [], options = {}) {
  const linked = async (what) => {
    const { output } = await run(
      tool('expo-modules-autolinking'),
      [what, '--platform', 'android', '--json'],
      quiet,
    );
    return JSON.parse(output);
  };
  const [expo, react] = await Promise.all(['resolve', 'react-native-config'].map(linked));
  writeFileSync(join(folder, 'linked.json'), JSON.stringify({ expo, react }));
  const env = { TZ: 'Asia/Ho_Chi_Minh', TANDRY_WORK: workFolder, PHONE_BUILD: folder };
  return run(tool('playwright'), ['test', '--config', 'testing/phone', ...args], { env, ...options });
}

if (process.argv[1]?.endsWith('phone.mjs')) {
  await main(async () => {
    await preparePackages();
    const { code, output } = await bundleForPhones();
    if (code !== 0) console.log(output.trim());
    return code || (await playOnPhone(process.argv.slice(2))).code;
  });
}
