/**
 * Starts a fake version of TanDry's server. Arguments: `--with-app` to serve the app too, `--cashflow` to enable its
 * cash-flow screens, and the name of a file in which the data is saved.
 */
import { findAppPort, main, preparePackages } from './environment.mjs';
import { createAppHandler, sameOriginSettings } from './serveApp.mjs';

const cashflowScreens = ['/cashflow-preview', '/weekly-story-preview', '/forecast-observations-preview'];

await main(async () => {
  const servesApp = process.argv.includes('--with-app');
  const hasCashflowScreens = process.argv.includes('--cashflow');
  const dataFile = process.argv.slice(2).find((argument) => !argument.startsWith('--'));
  // Uses a new port for new accounts, because the browser may still have data of old accounts.
  const port = await findAppPort(dataFile ? 8091 : 0);
  await preparePackages();
  const { buildWeb } = await import('./buildWeb.mjs');
  const app = servesApp
    ? createAppHandler(await buildWeb('signed-in', sameOriginSettings), { hasCashflowScreens })
    : undefined;

  const { require } = await import('tsx/cjs/api');
  const { startFakeServer } = require('../testing/server/startFakeServer.ts', import.meta.url);
  const { aFinanceDocument } = require('../testing/records.ts', import.meta.url);
  const onCode = (to, code) => console.log(`Code for ${to}: ${code}`);
  const server = await startFakeServer({ port, file: dataFile, app, onCode });

  const demoAccount = { email: 'lan@tandry.test', password: 'Xoai-Cat-2026!' };
  if (!server.findAccount(demoAccount.email)) {
    // The app uses the language of the browser.
    const profile = { displayName: 'Lan', languageMode: 'system' };
    server.fill(server.addAccount({ ...demoAccount, profile }), aFinanceDocument({ until: new Date() }));
  }
  const commandName = servesApp ? 'start:signed-in' : 'server';
  const screenUrls = cashflowScreens.map((path) => `${server.address}${path}`);
  console.log(`
${servesApp ? 'TanDry' : 'The fake server'} is at ${server.address}
A test account: ${demoAccount.email}, password ${demoAccount.password}
Verification codes appear here instead of being sent by email or SMS.
${
  dataFile
    ? `Accounts are saved in ${dataFile}.`
    : `All accounts are lost when the server stops. To save them in a file: npm run ${commandName} -- my.db`
}${
  servesApp
    ? `
Open it in a phone-sized window and accept the self-signed certificate. Use a second browser profile to
simulate a second phone.`
    : ''
}${hasCashflowScreens ? `\nThese screens are not linked anywhere in the app:\n${screenUrls.join('\n')}` : ''}
Ctrl+C stops it.`);
});
