// Photographs the drawn receipts of testing/receipts and has the app read them: how many are right, and how many are
// wrong without anybody being asked? `npm run receipts -- cafe dim` takes the photos with these words in their name.
import { freePort, main, prepareBrowser, preparePackages, run, tool } from './environment.mjs';

await main(async () => {
  await preparePackages();
  const { buildWeb } = await import('./buildWeb.mjs');
  const { serveApp } = await import('./appFiles.mjs');
  const server = await serveApp(
    await buildWeb('journeys', { EXPO_PUBLIC_DEVELOPER_ROOMS: '1' }),
    await freePort(),
  );
  const env = { APP_URL: `http://localhost:${server.address().port}`, CHROMIUM: prepareBrowser() };
  const { code } = await run(tool('tsx'), ['testing/receipts/readAll.ts', ...process.argv.slice(2)], { env });
  server.closeAllConnections();
  server.close();
  return code;
});
