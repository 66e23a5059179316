import { createClient } from '@supabase/supabase-js';
import type { FakeServer } from './server/startFakeServer';

/** The hosted backend's client, as the phone of a signed-in person holds it. */
export const createBackendClient = (server: FakeServer, account: { id: string }) => {
  const { access_token } = server.signIn(account);
  const client = createClient(server.address, 'stand-in', {
    accessToken: async () => access_token,
    // In a test nobody wants to wait for it.
    realtime: { reconnectAfterMs: () => 100 },
  });
  const { realtime } = client;
  const hangUp = realtime.disconnect.bind(realtime);
  realtime.disconnect = (...given) => {
    // It sets a timer of ten seconds for that, which must not hold up the end of the tests.
    const { setTimeout } = globalThis;
    globalThis.setTimeout = ((...timer: Parameters<typeof setTimeout>) =>
      setTimeout(...timer).unref()) as typeof setTimeout;
    const end = hangUp(...given);
    globalThis.setTimeout = setTimeout;
    return end;
  };
  return client;
};
