// Tests the Android app in Node, without a phone. Arguments are passed to Playwright.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  expoEnvironment,
  getToolPath,
  main,
  makeFolder,
  preparePackages,
  root,
  run,
  workFolder,
} from './environment.mjs';
import { sameOriginSettings } from './serveApp.mjs';

const quietOption = { quiet: true };
const bundleFolder = join(workFolder, 'android-bundle');
const bundleFile = join(bundleFolder, 'app.js');

/** TypeScript accepts these functions, but phones don't have them. */
const unsupportedFunctions = /\.toSorted\(|\b(?:Object|Map)\.groupBy\(|\bArray\.fromAsync\(/g;

/** Creates the JavaScript bundle of the Android app. */
export async function buildAndroidBundle() {
  makeFolder('android-bundle');
  const options = {
    platform: 'android',
    dev: 'false',
    minify: 'false',
    'entry-file': join(root, 'node_modules/expo-router/entry.js'),
    'bundle-output': bundleFile,
  };
  const buildResult = await run(
    getToolPath('expo'),
    ['export:embed', ...Object.entries(options).flatMap(([name, value]) => [`--${name}`, value])],
    // Uses a separate cache, because Metro's cache can contain the settings of another build.
    {
      ...quietOption,
      env: { ...expoEnvironment, ...sameOriginSettings, TMPDIR: makeFolder('metro', 'android') },
    },
  );
  if (buildResult.code !== 0) return buildResult;
  const usedUnsupportedFunctions = readFileSync(bundleFile, 'utf8').match(unsupportedFunctions);
  return usedUnsupportedFunctions
    ? {
        code: 1,
        output: `The JavaScript engine on phones doesn't support ${usedUnsupportedFunctions.join(', ')}`,
      }
    : buildResult;
}

/** Compiles the bundle to bytecode for phones. Fails if phones can't run the code. */
export function compileBytecode() {
  const platformFolder = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform];
  const compiler = join(root, 'node_modules/hermes-compiler/hermesc', platformFolder, 'hermesc');
  return run(compiler, ['-w', '-O', '-emit-binary', '-out', `${bundleFile}.hbc`, bundleFile], quietOption);
}

export async function runAndroidTests(args = [], options = {}) {
  const listNativePackages = async (command) => {
    const { output } = await run(
      getToolPath('expo-modules-autolinking'),
      [command, '--platform', 'android', '--json'],
      quietOption,
    );
    return JSON.parse(output);
  };
  const [expo, react] = await Promise.all(['resolve', 'react-native-config'].map(listNativePackages));
  writeFileSync(join(bundleFolder, 'linked.json'), JSON.stringify({ expo, react }));
  const env = { TZ: 'Asia/Ho_Chi_Minh', TANDRY_WORK: workFolder, PHONE_BUILD: bundleFolder };
  return run(getToolPath('playwright'), ['test', '--config', 'testing/phone', ...args], { env, ...options });
}

if (process.argv[1]?.endsWith('phone.mjs')) {
  await main(async () => {
    await preparePackages();
    const { code, output } = await buildAndroidBundle();
    if (code !== 0) console.log(output.trim());
    return code || (await runAndroidTests(process.argv.slice(2))).code;
  });
}
