// Runs the end-to-end tests in a real browser. Arguments are passed to Playwright: `npm run e2e -- design --headed`.
import {
  findFreePort,
  getToolPath,
  main,
  prepareBrowser,
  preparePackages,
  run,
  workFolder,
} from './environment.mjs';

export async function runE2eTests(args = [], options = {}) {
  const { buildWeb } = await import('./buildWeb.mjs');
  const { sameOriginSettings, serveApp } = await import('./serveApp.mjs');
  const folder = await buildWeb('e2e', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1', ...sameOriginSettings });
  const server = await serveApp(folder, await findFreePort());
  const env = {
    APP_URL: `http://localhost:${server.address().port}`,
    APP_FOLDER: folder,
    ...prepareBrowser(),
    TANDRY_WORK: workFolder,
  };
  const result = await run(getToolPath('playwright'), ['test', ...args], { env, ...options });
  server.closeAllConnections();
  server.close();
  return result;
}

if (process.argv[1]?.endsWith('e2e.mjs')) {
  await main(async () => {
    await preparePackages();
    return (await runE2eTests(process.argv.slice(2))).code;
  });
}
