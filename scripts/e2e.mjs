// Journeys in the real browser. Arguments go to Playwright: `npm run journeys -- look --headed`.
import { freePort, main, prepareBrowser, preparePackages, run, tool, workFolder } from './environment.mjs';

export async function runJourneys(args = [], options = {}) {
  const { buildWeb } = await import('./buildWeb.mjs');
  const { ownServerSettings, serveApp } = await import('./serveApp.mjs');
  const folder = await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...ownServerSettings });
  const server = await serveApp(folder, await freePort());
  const env = {
    APP_URL: `http://localhost:${server.address().port}`,
    APP_FOLDER: folder,
    ...prepareBrowser(),
    TANDRY_WORK: workFolder,
  };
  const result = await run(tool('playwright'), ['test', ...args], { env, ...options });
  server.closeAllConnections();
  server.close();
  return result;
}

if (process.argv[1]?.endsWith('journeys.mjs')) {
  await main(async () => {
    await preparePackages();
    return (await runJourneys(process.argv.slice(2))).code;
  });
}
