import { setTimeout as pause } from 'node:timers/promises';
import { moveToForeground } from '@/testing/platform/device';
import { aFinanceDocument } from '@/testing/records';
import { startFakeServer } from '@/testing/server/startFakeServer';
import { waitUntil } from '@/testing/waitUntil';

/** Somebody with 5,000 transactions, whose phone is told of changes. */
async function prepare() {
  const server = await startFakeServer();
  Object.assign(process.env, server.appSettings);
  const { openApp } = await import('@/testing/openApp');
  const { supabase } = await import('@/src/session/supabase');
  const account = server.addAccount();
  const session = server.signIn(account);
  server.fill(account, aFinanceDocument({ transactions: 5000 }));
  /** What this and all that follows from it moves. */
  const moved = async (work: () => unknown) => {
    const before = server.traffic();
    await work();
    let last = before.bytes;
    // A phone that waits for its feed is silent for some seconds.
    for (let quiet = 0; quiet < 5; quiet += 1) {
      await pause(1000);
      const { bytes } = server.traffic();
      if (bytes > last) quiet = 0;
      last = bytes;
    }
    const { requests } = server.traffic();
    return `${requests - before.requests} requests, ${((last - before.bytes) / 1000).toFixed(0)} kB`;
  };
  let app: Awaited<ReturnType<typeof openApp>>;
  // The feed tells them alone.
  await (await supabase())!.auth.setSession(session);
  const start = await moved(async () => {
    app = await openApp(session);
    await waitUntil(() => app.now.sync.realtimeConnection === 'connected');
  });
  return { server, app: app!, moved, start };
}

let prepared: ReturnType<typeof prepare> | undefined;
const somebody = () => {
  prepared ??= prepare();
  return prepared;
};

export const rows: { name: string; run(): Promise<string> }[] = [
  { name: '5,000 transactions: a start', run: async () => (await somebody()).start },
  {
    name: '5,000 transactions: one more',
    async run() {
      const { app, moved } = await somebody();
      const { accounts, transactions } = app.now;
      const meal = { title: 'Phở bò', amount: 50_000, kind: 'expense' } as const;
      const accountId = accounts.accounts[0]!.id;
      return moved(() => transactions.create({ ...meal, accountId, occurredAt: new Date().toISOString() }));
    },
  },
  {
    name: '5,000 transactions: back in the app, after a sleep that broke the feed',
    async run() {
      const { app, server, moved } = await somebody();
      moveToForeground(false);
      server.dropFeed();
      await waitUntil(() => app.now.sync.realtimeConnection === 'disconnected');
      return moved(() => moveToForeground(true));
    },
  },
];
