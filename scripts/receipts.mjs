// Renders photos of the sample receipts, lets the app read them, and counts the correct and wrong fields. `npm run
// receipts -- cafe dim` uses only photos with both words in their name. `-- hard` uses photos with several problems at
// once, and `-- hard --save FOLDER` saves them with the expected values.
import { freePort, main, prepareBrowser, preparePackages, run, tool } from './environment.mjs';

/** Runs a program of testing/receipts. It finds the address of the app in APP_URL. */
export async function runWithApp(program, args = [], options = {}) {
  const { buildWeb } = await import('./buildWeb.mjs');
  const { serveApp } = await import('./serveApp.mjs');
  const server = await serveApp(
    await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1' }),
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
    return (await runWithApp('measureAccuracy.ts', process.argv.slice(2))).code;
  });
}
