import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { heading, median, onDevice, openVisitor, signedIn } from '../benchBrowser.mjs';
import { buildWeb } from '../buildWeb.mjs';
import { expoEnvironment, makeFolder, root, run, tool } from '../environment.mjs';
import { ownServerSettings } from '../serveApp.mjs';

/** The least that Expo can do: one text on one page. What we add to it is ours to answer for. */
async function buildEmptyApp() {
  const folder = makeFolder('empty-app');
  rmSync(folder, { recursive: true });
  mkdirSync(join(folder, 'app'), { recursive: true });
  const write = (name, text) => writeFileSync(join(folder, name), text);
  write('package.json', JSON.stringify({ name: 'empty', main: 'expo-router/entry' }));
  write(
    'app.json',
    JSON.stringify({
      expo: { name: 'Empty', slug: 'empty', web: { output: 'single' }, plugins: ['expo-router'] },
    }),
  );
  write(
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

const starts = {
  'an empty Expo app: page opened to first text': { sought: heading, empty: true },
  'TanDry: page opened to first screen': { sought: heading },
  'the balance of 100 transactions on this device': onDevice(100),
  'the balance of 30,000 transactions on this device': onDevice(30_000),
  'the balance of 100 transactions of an account': signedIn(100),
  'the balance of 30,000 transactions of an account': signedIn(30_000),
};

let measuring = null;

/** All take turns: on a machine with other work, only times of the same minutes can be compared. */
async function measure() {
  const empty = await buildEmptyApp();
  const app = await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...ownServerSettings });
  const visitors = [];
  for (const start of Object.values(starts))
    visitors.push(await openVisitor(start.empty ? empty : app, start));

  const times = visitors.map(() => []);
  for (let round = 0; round < 9; round += 1) {
    for (const [index, visitor] of visitors.entries()) {
      times[index].push(await visitor.visit());
      await visitor.rest();
    }
  }
  const packed = [];
  for (const visitor of visitors) {
    await visitor.visit();
    packed.push(await visitor.packedScript());
    await visitor.leave();
  }
  const middle = times.map((visits) => median(visits.slice(2)));
  return middle.map(
    (time, index) =>
      `${Math.round(time)} ms, ${(time / middle[0]).toFixed(1)} times the first; ${Math.round(packed[index] / 1000)} kB of packed script`,
  );
}

export const rows = Object.keys(starts).map((name, index) => ({
  name,
  run: async () => {
    measuring ??= measure();
    return (await measuring)[index];
  },
}));
