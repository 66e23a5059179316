import { appPort, main, preparePackages, root, run, tool } from './environment.mjs';

await main(async () => {
  const port = await appPort(8092);
  await preparePackages();
  await run(process.execPath, [`${root}/scripts/copy-web-assets.mjs`]);
  console.log(`TanDry with live reload: http://localhost:${port}`);
  const env = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', EXPO_PUBLIC_DEVELOPER_ROOMS: '1' };
  return (await run(tool('expo'), ['start', '--web', '--port', String(port)], { env })).code;
});
