// The stand-in for TanDry's own server. `--with-app` has it hand out the app as well, and `--cashflow` wakes the rooms of
// that app that are asleep; the path of a file keeps what is stored for the next time: `npm run server -- my.db`.

import { appPort, main, preparePackages } from './environment.mjs';
import { appFiles, ownServerSettings } from './serveApp.mjs';

const cashflowRooms = ['/cashflow-preview', '/weekly-story-preview', '/forecast-observations-preview'];

await main(async () => {
  const withApp = process.argv.includes('--with-app');
  const cashflow = process.argv.includes('--cashflow');
  const file = process.argv.slice(2).find((argument) => !argument.startsWith('--'));
  // What a browser remembers of accounts that are forgotten would only confuse.
  const port = await appPort(file ? 8091 : 0);
  await preparePackages();
  const { buildWeb } = await import('./buildWeb.mjs');
  const app = withApp ? appFiles(await buildWeb('signed-in', ownServerSettings), { cashflow }) : undefined;

  const { require } = await import('tsx/cjs/api');
  const { startFakeServer } = require('../testing/server/startFakeServer.ts', import.meta.url);
  const { aFinanceDocument } = require('../testing/records.ts', import.meta.url);
  const onCode = (to, code) => console.log(`Code for ${to}: ${code}`);
  const server = await startFakeServer({ port, file, app, onCode });

  const ready = { email: 'lan@tandry.test', password: 'Xoai-Cat-2026!' };
  if (!server.findAccount(ready.email)) {
    // Speaks the language of whoever tries it.
    const profile = { displayName: 'Lan', languageMode: 'system' };
    server.fill(server.addAccount({ ...ready, profile }), aFinanceDocument({ until: new Date() }));
  }
  const command = withApp ? 'start:signed-in' : 'server';
  const rooms = cashflowRooms.map((room) => `${server.address}${room}`);
  console.log(`
${withApp ? 'TanDry' : 'The stand-in server'} is at ${server.address}
A ready account: ${ready.email}, password ${ready.password}
Codes that would be mailed or sent by SMS appear here.
${
  file
    ? `Accounts are kept in ${file}.`
    : `When it stops, it forgets all accounts. A file keeps them: npm run ${command} -- my.db`
}${
  withApp
    ? `
Open it in a phone-sized window, and accept the certificate, which is this machine's own. A second
browser profile is a second phone.`
    : ''
}${cashflow ? `\nNo door leads to these rooms:\n${rooms.join('\n')}` : ''}
Ctrl+C stops it.`);
});
