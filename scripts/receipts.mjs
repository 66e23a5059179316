// Photographs the drawn receipts of testing/receipts and has the app read them: how many are right, and how many are
// wrong without anybody being asked? `npm run receipts -- cafe dim` takes the photos with these words in their name,
// `-- hard` those in which several things are wrong at once, and `-- hard --save FOLDER` keeps them with their truth.
import { freePort, main, prepareBrowser, preparePackages, run, tool } from './environment.mjs';

/** Runs a program of testing/receipts, which finds the app at APP_URL. */
export async function runWithApp(program, args = [], options = {}) {
  const { buildWeb } = await import('./buildWeb.mjs');
  const { serveApp } = await import('./serveApp.mjs');
  const server = await serveApp(
    await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1' }),
    await freePort(),
  );
  const env = { APP_URL: `http://localhost:${server.address().port}`, ...prepareBrowser() };
  const result = await run(tool('tsx'), [`testing/receipts/${program}`, ...args], { env, ...options });
  server.closeAllConnections();
  server.close();
  return result;
}

if (process.argv[1]?.endsWith('receipts.mjs')) {
  await main(async () => {
    await preparePackages();
    return (await runWithApp('readAll.ts', process.argv.slice(2))).code;
  });
}
