import { findAppPort, main, preparePackages } from './environment.mjs';

await main(async () => {
  const port = await findAppPort(8090);
  await preparePackages();
  const { buildWeb } = await import('./buildWeb.mjs');
  const { serveApp } = await import('./serveApp.mjs');
  await serveApp(await buildWeb(), port);
  console.log(`\nTanDry is at http://localhost:${port}\nOpen it in a phone-sized window. Ctrl+C stops it.`);
});
