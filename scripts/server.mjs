// Starts a fake version of TanDry's server. `--with-app` also serves the app, and `--cashflow` enables the cash-flow
// screens in it. To keep the data after a restart, add the name of a file: `npm run server -- my.db`.

import { appPort, main, preparePackages } from './environment.mjs';
import { createAppHandler, sameServerSettings } from './serveApp.mjs';

const cashflowScreens = ['/cashflow-preview', '/weekly-story-preview', '/forecast-observations-preview'];

await main(async () => {
  const withApp = process.argv.includes('--with-app');
  const cashflow = process.argv.includes('--cashflow');
  const file = process.argv.slice(2).find((argument) => !argument.startsWith('--'));
  // Without a file, the accounts are new after each start. On a new port, the browser can't use its data of the old
  // ones.
  const port = await appPort(file ? 8091 : 0);
  await preparePackages();
  const { buildWeb } = await import('./buildWeb.mjs');
  const app = withApp
    ? createAppHandler(await buildWeb('signed-in', sameServerSettings), { cashflow })
    : undefined;

  const { require } = await import('tsx/cjs/api');
  const { startFakeServer } = require('../testing/server/startFakeServer.ts', import.meta.url);
  const { aFinanceDocument } = require('../testing/records.ts', import.meta.url);
  const onCode = (to, code) => console.log(`Code for ${to}: ${code}`);
  const server = await startFakeServer({ port, file, app, onCode });

  const demoAccount = { email: 'lan@tandry.test', password: 'Xoai-Cat-2026!' };
  if (!server.findAccount(demoAccount.email)) {
    // Uses the language of the browser.
    const profile = { displayName: 'Lan', languageMode: 'system' };
    server.fill(server.addAccount({ ...demoAccount, profile }), aFinanceDocument({ until: new Date() }));
  }
  const command = withApp ? 'start:signed-in' : 'server';
  const screenUrls = cashflowScreens.map((path) => `${server.address}${path}`);
  console.log(`
${withApp ? 'TanDry' : 'The fake server'} is at ${server.address}
A test account: ${demoAccount.email}, password ${demoAccount.password}
Verification codes appear here instead of being sent by email or SMS.
${
  file
    ? `Accounts are saved in ${file}.`
    : `All accounts are lost when the server stops. To save them in a file: npm run ${command} -- my.db`
}${
  withApp
    ? `
Open it in a phone-sized window and accept the self-signed certificate. Use a second browser profile to
simulate a second phone.`
    : ''
}${cashflow ? `\nThese screens are not linked anywhere in the app:\n${screenUrls.join('\n')}` : ''}
Ctrl+C stops it.`);
});
