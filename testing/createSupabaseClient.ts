import { createClient } from '@supabase/supabase-js';
import type { FakeServer } from './server/startFakeServer';

/** Creates the Supabase client of a signed-in user. */
export const createSupabaseClient = (server: FakeServer, account: { id: string }) => {
  const { access_token } = server.signIn(account);
  const client = createClient(server.address, 'test-key', {
    accessToken: async () => access_token,
    // Reconnects after 100 ms, so that tests don't have to wait.
    realtime: { reconnectAfterMs: () => 100 },
  });
  const { realtime } = client;
  const disconnect = realtime.disconnect.bind(realtime);
  realtime.disconnect = (...args) => {
    // Lets the test process end while a timer of the client is still running.
    const { setTimeout } = globalThis;
    globalThis.setTimeout = ((...timerArgs: Parameters<typeof setTimeout>) =>
      setTimeout(...timerArgs).unref()) as typeof setTimeout;
    const result = disconnect(...args);
    globalThis.setTimeout = setTimeout;
    return result;
  };
  return client;
};
