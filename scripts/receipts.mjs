/**
 * Measures how well the app reads photos of the sample receipts. Arguments: words to select photos by name, `hard` for
 * photos with several problems, and `--save FOLDER` to save the photos.
 */
import { findFreePort, getToolPath, main, prepareBrowser, preparePackages, run } from './environment.mjs';

/** Serves the app, and runs a program from testing/receipts that uses it. */
export async function runWithApp(program, args = [], options = {}) {
  const { buildWeb } = await import('./buildWeb.mjs');
  const { serveApp } = await import('./serveApp.mjs');
  const server = await serveApp(
    await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1' }),
    await findFreePort(),
  );
  const env = { APP_URL: `http://localhost:${server.address().port}`, ...prepareBrowser() };
  const result = await run(getToolPath('tsx'), [`testing/receipts/${program}`, ...args], { env, ...options });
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
