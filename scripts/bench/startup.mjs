import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  createDeviceOnlyBenchmark,
  createSignedInBenchmark,
  headingToWaitFor,
  median,
  openBenchBrowser,
} from '../benchBrowser.mjs';
import { buildWeb } from '../buildWeb.mjs';
import { expoEnvironment, getToolPath, makeFolder, root, run } from '../environment.mjs';
import { sameOriginSettings } from '../serveApp.mjs';

/** Builds an almost empty app, to compare its start time with that of TanDry. */
async function buildEmptyApp() {
  const folder = makeFolder('empty-app');
  rmSync(folder, { recursive: true });
  mkdirSync(join(folder, 'app'), { recursive: true });
  const writeProjectFile = (name, text) => writeFileSync(join(folder, name), text);
  writeProjectFile('package.json', JSON.stringify({ name: 'empty', main: 'expo-router/entry' }));
  writeProjectFile(
    'app.json',
    JSON.stringify({
      expo: { name: 'Empty', slug: 'empty', web: { output: 'single' }, plugins: ['expo-router'] },
    }),
  );
  writeProjectFile(
    'app/index.js',
    'import { Text } from \'react-native\';\nexport default () => <Text role="heading">Empty</Text>;\n',
  );
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'));
  await run(getToolPath('expo'), ['export', '--platform', 'web'], {
    cwd: folder,
    env: expoEnvironment,
    quiet: true,
  });
  return join(folder, 'dist');
}

const testCases = {
  'an empty Expo app: time to first text': { target: headingToWaitFor, isEmptyApp: true },
  'TanDry: time to first screen': { target: headingToWaitFor },
  'time to balance: 100 transactions, device-only mode': createDeviceOnlyBenchmark(100),
  'time to balance: 30,000 transactions, device-only mode': createDeviceOnlyBenchmark(30_000),
  'time to balance: 100 transactions, signed in': createSignedInBenchmark(100),
  'time to balance: 30,000 transactions, signed in': createSignedInBenchmark(30_000),
};

let pendingMeasurement = null;

/** Measures all cases in turn, so that other programs slow them equally. */
async function measureAllCases() {
  const emptyApp = await buildEmptyApp();
  const app = await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...sameOriginSettings });
  const benchBrowsers = [];
  for (const testCase of Object.values(testCases))
    benchBrowsers.push(await openBenchBrowser(testCase.isEmptyApp ? emptyApp : app, testCase));

  const timesByBrowser = benchBrowsers.map(() => []);
  for (let round = 0; round < 9; round += 1) {
    for (const [index, benchBrowser] of benchBrowsers.entries()) {
      timesByBrowser[index].push(await benchBrowser.openApp());
      await benchBrowser.showBlankPage();
    }
  }
  const compressedBytes = [];
  for (const benchBrowser of benchBrowsers) {
    await benchBrowser.openApp();
    compressedBytes.push(await benchBrowser.measureCompressedScript());
    await benchBrowser.close();
  }
  const medians = timesByBrowser.map((startTimes) => median(startTimes.slice(2)));
  return medians.map(
    (time, index) =>
      `${Math.round(time)} ms, ${(time / medians[0]).toFixed(1)} times the empty app; ${Math.round(compressedBytes[index] / 1000)} kB of compressed JavaScript`,
  );
}

export const benchmarks = Object.keys(testCases).map((name, index) => ({
  name,
  run: async () => {
    pendingMeasurement ??= measureAllCases();
    return (await pendingMeasurement)[index];
  },
}));
