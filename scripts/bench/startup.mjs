import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { deviceOnly, headingTarget, median, openBenchBrowser, withAccount } from '../benchBrowser.mjs';
import { buildWeb } from '../buildWeb.mjs';
import { expoEnvironment, makeFolder, root, run, tool } from '../environment.mjs';
import { sameServerSettings } from '../serveApp.mjs';

/** Builds an Expo app that only shows one text. TanDry's start is compared with it. */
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
  await run(tool('expo'), ['export', '--platform', 'web'], {
    cwd: folder,
    env: expoEnvironment,
    quiet: true,
  });
  return join(folder, 'dist');
}

const testCases = {
  'an empty Expo app: time to first text': { target: headingTarget, isEmptyApp: true },
  'TanDry: time to first screen': { target: headingTarget },
  'time to balance: 100 transactions, device-only mode': deviceOnly(100),
  'time to balance: 30,000 transactions, device-only mode': deviceOnly(30_000),
  'time to balance: 100 transactions, signed in': withAccount(100),
  'time to balance: 30,000 transactions, signed in': withAccount(30_000),
};

let measurement = null;

/** All cases are measured in turns, so that other work on the machine affects them equally. */
async function measure() {
  const emptyApp = await buildEmptyApp();
  const app = await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...sameServerSettings });
  const sessions = [];
  for (const testCase of Object.values(testCases))
    sessions.push(await openBenchBrowser(testCase.isEmptyApp ? emptyApp : app, testCase));

  const times = sessions.map(() => []);
  for (let round = 0; round < 9; round += 1) {
    for (const [index, session] of sessions.entries()) {
      times[index].push(await session.openApp());
      await session.showBlankPage();
    }
  }
  const compressedBytes = [];
  for (const session of sessions) {
    await session.openApp();
    compressedBytes.push(await session.measureCompressedScript());
    await session.close();
  }
  const medians = times.map((startTimes) => median(startTimes.slice(2)));
  return medians.map(
    (time, index) =>
      `${Math.round(time)} ms, ${(time / medians[0]).toFixed(1)} times the empty app; ${Math.round(compressedBytes[index] / 1000)} kB of compressed JavaScript`,
  );
}

export const rows = Object.keys(testCases).map((name, index) => ({
  name,
  run: async () => {
    measurement ??= measure();
    return (await measurement)[index];
  },
}));
