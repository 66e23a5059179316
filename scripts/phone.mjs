// Runs the end-to-end tests of the Android bundle, in Node instead of on a phone. Arguments are passed to Playwright:
// `npm run phone -- -g lock`.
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
import { sameServerSettings } from './serveApp.mjs';

const quiet = { quiet: true };
const folder = join(workFolder, 'android-bundle');
const bundle = join(folder, 'app.js');

/**
 * TypeScript accepts these functions, but the JavaScript engine on phones doesn't have them. Without this check, the
 * app would only fail on phones.
 */
const unsupportedFunctions = /\.toSorted\(|\b(?:Object|Map)\.groupBy\(|\bArray\.fromAsync\(/g;

/** Creates the JavaScript bundle with the same command as Gradle. */
export async function buildAndroidBundle() {
  makeFolder('android-bundle');
  const options = {
    platform: 'android',
    dev: 'false',
    minify: 'false',
    'entry-file': join(root, 'node_modules/expo-router/entry.js'),
    'bundle-output': bundle,
  };
  const build = await run(
    tool('expo'),
    ['export:embed', ...Object.entries(options).flatMap(([name, value]) => [`--${name}`, value])],
    // Metro's cache can contain the settings of another build.
    { ...quiet, env: { ...expoEnvironment, ...sameServerSettings, TMPDIR: makeFolder('metro', 'android') } },
  );
  if (build.code !== 0) return build;
  const unsupported = readFileSync(bundle, 'utf8').match(unsupportedFunctions);
  return unsupported
    ? { code: 1, output: `The JavaScript engine on phones doesn't support ${unsupported.join(', ')}` }
    : build;
}

/** Phones run bytecode. The compiler also reports code that the engine can't run, such as some regular expressions. */
export function compileBytecode() {
  const platformFolder = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform];
  const compiler = join(root, 'node_modules/hermes-compiler/hermesc', platformFolder, 'hermesc');
  return run(compiler, ['-w', '-O', '-emit-binary', '-out', `${bundle}.hbc`, bundle], quiet);
}

export async function runAndroidTests(args = [], options = {}) {
  const listNativePackages = async (command) => {
    const { output } = await run(
      tool('expo-modules-autolinking'),
      [command, '--platform', 'android', '--json'],
      quiet,
    );
    return JSON.parse(output);
  };
  const [expo, react] = await Promise.all(['resolve', 'react-native-config'].map(listNativePackages));
  writeFileSync(join(folder, 'linked.json'), JSON.stringify({ expo, react }));
  const env = { TZ: 'Asia/Ho_Chi_Minh', TANDRY_WORK: workFolder, PHONE_BUILD: folder };
  return run(tool('playwright'), ['test', '--config', 'testing/phone', ...args], { env, ...options });
}

if (process.argv[1]?.endsWith('phone.mjs')) {
  await main(async () => {
    await preparePackages();
    const { code, output } = await buildAndroidBundle();
    if (code !== 0) console.log(output.trim());
    return code || (await runAndroidTests(process.argv.slice(2))).code;
  });
}
