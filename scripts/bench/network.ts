import { setTimeout as pause } from 'node:timers/promises';
import { setForeground } from '@/testing/platform/device';
import { aFinanceDocument } from '@/testing/records';
import { startFakeServer } from '@/testing/server/startFakeServer';
import { waitUntil } from '@/testing/waitUntil';

/** Starts the app for a user with 5,000 transactions. */
async function startServerAndApp() {
  const server = await startFakeServer();
  Object.assign(process.env, server.appEnvironment);
  const { openApp } = await import('@/testing/openApp');
  const { supabase } = await import('@/src/session/supabase');
  const account = server.addAccount();
  const session = server.signIn(account);
  server.fill(account, aFinanceDocument({ transactions: 5000 }));
  /** Counts requests and bytes until there are no requests for five seconds. */
  const measureTraffic = async (action: () => unknown) => {
    const trafficBefore = server.traffic();
    await action();
    let lastByteCount = trafficBefore.bytes;
    // Waits until there are no requests for five seconds.
    for (let quietSeconds = 0; quietSeconds < 5; quietSeconds += 1) {
      await pause(1000);
      const { bytes } = server.traffic();
      if (bytes > lastByteCount) quietSeconds = 0;
      lastByteCount = bytes;
    }
    const { requestCount } = server.traffic();
    return `${requestCount - trafficBefore.requestCount} requests, ${((lastByteCount - trafficBefore.bytes) / 1000).toFixed(0)} kB`;
  };
  let app: Awaited<ReturnType<typeof openApp>>;
  // The realtime feed uses the access token of the Supabase client.
  await (await supabase())!.auth.setSession(session);
  const trafficAtStart = await measureTraffic(async () => {
    app = await openApp(session);
    await waitUntil(() => app.providers.sync.realtimeConnection === 'connected');
  });
  return { server, app: app!, measureTraffic, trafficAtStart };
}

let serverAndAppPromise: ReturnType<typeof startServerAndApp> | undefined;
const getServerAndApp = () => {
  serverAndAppPromise ??= startServerAndApp();
  return serverAndAppPromise;
};

export const benchmarks: { name: string; run(): Promise<string> }[] = [
  { name: '5,000 transactions: start the app', run: async () => (await getServerAndApp()).trafficAtStart },
  {
    name: '5,000 transactions: create one more',
    async run() {
      const { app, measureTraffic } = await getServerAndApp();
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
      const { app, server, measureTraffic } = await getServerAndApp();
      setForeground(false);
      server.dropFeedConnections();
      await waitUntil(() => app.providers.sync.realtimeConnection === 'disconnected');
      return measureTraffic(() => setForeground(true));
    },
  },
];
