import { findAppPort, getToolPath, main, preparePackages, root, run } from './environment.mjs';

await main(async () => {
  const port = await findAppPort(8092);
  await preparePackages();
  await run(process.execPath, [`${root}/scripts/copy-web-assets.mjs`]);
  console.log(`TanDry with live reload: http://localhost:${port}`);
  const env = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', EXPO_PUBLIC_DEVELOPER_ROOMS: '1' };
  return (await run(getToolPath('expo'), ['start', '--web', '--port', String(port)], { env })).code;
});
