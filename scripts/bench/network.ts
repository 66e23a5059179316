import { setTimeout as pause } from 'node:timers/promises';
import { setForeground } from '@/testing/platform/device';
import { aFinanceDocument } from '@/testing/records';
import { startFakeServer } from '@/testing/server/startFakeServer';
import { waitUntil } from '@/testing/waitUntil';

/** A user with 5,000 transactions, whose app is connected to the realtime feed. */
async function prepare() {
  const server = await startFakeServer();
  Object.assign(process.env, server.appEnvironment);
  const { openApp } = await import('@/testing/openApp');
  const { supabase } = await import('@/src/session/supabase');
  const account = server.addAccount();
  const session = server.signIn(account);
  server.fill(account, aFinanceDocument({ transactions: 5000 }));
  /** Measures all requests until there is no more traffic for five seconds. */
  const measureTraffic = async (action: () => unknown) => {
    const before = server.traffic();
    await action();
    let lastBytes = before.bytes;
    // The app may wait a few seconds before it reconnects to the feed.
    for (let quietSeconds = 0; quietSeconds < 5; quietSeconds += 1) {
      await pause(1000);
      const { bytes } = server.traffic();
      if (bytes > lastBytes) quietSeconds = 0;
      lastBytes = bytes;
    }
    const { requests } = server.traffic();
    return `${requests - before.requests} requests, ${((lastBytes - before.bytes) / 1000).toFixed(0)} kB`;
  };
  let app: Awaited<ReturnType<typeof openApp>>;
  // The realtime feed gets its access token from the Supabase client, not from openApp.
  await (await supabase())!.auth.setSession(session);
  const startTraffic = await measureTraffic(async () => {
    app = await openApp(session);
    await waitUntil(() => app.providers.sync.realtimeConnection === 'connected');
  });
  return { server, app: app!, measureTraffic, startTraffic };
}

let prepared: ReturnType<typeof prepare> | undefined;
const prepareOnce = () => {
  prepared ??= prepare();
  return prepared;
};

export const rows: { name: string; run(): Promise<string> }[] = [
  { name: '5,000 transactions: start the app', run: async () => (await prepareOnce()).startTraffic },
  {
    name: '5,000 transactions: create one more',
    async run() {
      const { app, measureTraffic } = await prepareOnce();
      const { accounts, transactions } = app.providers;
      const expense = { title: 'Phở bò', amount: 50_000, kind: 'expense' } as const;
      const accountId = accounts.accounts[0]!.id;
      return measureTraffic(() =>
        transactions.create({ ...expense, accountId, occurredAt: new Date().toISOString() }),
      );
    },
  },
  {
    name: '5,000 transactions: return to the app after the realtime feed was disconnected',
    async run() {
      const { app, server, measureTraffic } = await prepareOnce();
      setForeground(false);
      server.dropFeedConnections();
      await waitUntil(() => app.providers.sync.realtimeConnection === 'disconnected');
      return measureTraffic(() => setForeground(true));
    },
  },
];
