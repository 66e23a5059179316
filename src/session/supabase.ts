import type { AuthError, SupabaseClient } from '@supabase/supabase-js';
import { type PublicConfig, readPublicConfig } from '@/src/config/publicConfig';
import { randomBytes, sha256 } from '@/src/platform/encryption';
import { fetchUncached } from '@/src/platform/fetchUncached';
import { createLock } from '@/src/platform/locks';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { fetchIgnoringServerClock } from './fetchIgnoringServerClock';
import { fetchKeepingSession } from './fetchKeepingSession';
import { fetchWithTimeout, routeByBaseUrl } from './fetchWithTimeout';
import { needsRenewal } from './needsRenewal';
import { secureAuthStorage } from './secureAuthStorage';
import { fetchReportingOutages } from './signInOutage';
import { fetchAllowingSignOut } from './signOutDeviceSession';
import type { AuthSession, SessionTokens } from './useAuth';

const publicConfig = readPublicConfig();

/** False if the app was built without a server. It then works only in device-only mode. */
export const backendConfigured = publicConfig !== null;

/** The name under which the session is stored on the device. */
export const authStorageKey =
  publicConfig && `sb-${new URL(publicConfig.supabaseUrl).hostname.split('.')[0]}-auth-token`;

let clientPromise: Promise<SupabaseClient> | null = null;
const clientStore = createSnapshotStore<SupabaseClient | null>(null);

/** Calls the listener when the Supabase client is created. Returns a function that removes the listener. */
export function onBackendCreated(listener: (backend: SupabaseClient) => void): () => void {
  const notify = () => {
    const backend = clientStore.snapshot();
    if (backend) listener(backend);
  };
  notify();
  return clientStore.subscribe(notify);
}

/** Returns the Supabase client, or null if the app was built without a server. */
export async function supabase(): Promise<SupabaseClient | null> {
  if (!publicConfig) return null;
  clientPromise ??= createBackendClient(publicConfig).catch((error) => {
    clientPromise = null;
    throw error;
  });
  return clientPromise;
}

async function createBackendClient({ supabaseUrl, supabasePublishableKey }: PublicConfig) {
  provideWebCrypto();
  const { createClient } = await import('@supabase/supabase-js');
  const baseUrl = supabaseUrl.replace(/\/$/, '');
  const timeLimitedFetch = fetchWithTimeout(fetchUncached);
  // Uploads and downloads have no timeout, because they can take a long time.
  const storageFetch = routeByBaseUrl(`${baseUrl}/storage/v1/object/sign`, timeLimitedFetch, fetchUncached);
  const authFetch = fetchAllowingSignOut(fetchIgnoringServerClock(fetchKeepingSession(timeLimitedFetch)));
  const withClientLock = createLock();
  const backend = createClient(supabaseUrl, supabasePublishableKey, {
    global: { fetch: routeByBaseUrl(`${baseUrl}/auth/v1`, fetchReportingOutages(authFetch), storageFetch) },
    auth: {
      storageKey: authStorageKey ?? undefined,
      storage: secureAuthStorage,
      // Ignores the timeout, because a sign-in must not fail while a token is being renewed.
      lock: (_name, _timeoutMs, task) => withClientLock(task),
      autoRefreshToken: true,
      persistSession: true,
      detectSessionInUrl: false,
      // With this setting, a sign-in link works only on the device that has requested it.
      flowType: 'pkce',
    },
  });
  clientStore.publish(backend);
  return backend;
}

/** Adds the Web Crypto API, which Supabase needs for secure random numbers. */
function provideWebCrypto() {
  if (globalThis.crypto?.subtle) return;
  const webCrypto = {
    getRandomValues(array: Uint32Array) {
      new Uint8Array(array.buffer).set(randomBytes(array.byteLength));
      return array;
    },
    subtle: { digest: (_: 'SHA-256', bytes: Uint8Array) => sha256(bytes) },
  };
  Object.defineProperty(globalThis, 'crypto', { value: webCrypto, configurable: true });
}

export async function getBackendAuth(): Promise<SupabaseClient['auth']> {
  const backend = await supabase();
  if (!backend) throw new Error('Supabase public configuration is missing.');
  return backend.auth;
}

/** Returns the session with a valid access token, or null if there is none. */
export async function getValidSession(): Promise<AuthSession | null> {
  const auth = await getBackendAuth();
  const { session } = (await auth.getSession()).data;
  // Supabase doesn't renew the token if the device's clock was set back, so this is done here.
  return session && needsRenewal(session) ? (await auth.refreshSession()).data.session : session;
}

const runOneAtATime = createLock();

/** Runs a task that uses the session. Only one such task runs at a time. */
export const withSessionLock = <Result>(
  task: (auth: SupabaseClient['auth']) => Promise<Result>,
): Promise<Result> => runOneAtATime(async () => task(await getBackendAuth()));

/** Returns the data of a reply. Throws an error if the request has failed. */
export async function unwrapReply<Reply extends { data: unknown; error: AuthError | null }>(
  reply: Promise<Reply>,
) {
  const { data, error } = await reply;
  if (error) throw error;
  return data as Extract<Reply, { error: null }>['data'];
}

/** Signs in with existing tokens, and renews them immediately. */
export const signInWithTokens = (auth: SupabaseClient['auth'], tokens: SessionTokens) =>
  unwrapReply(auth.refreshSession(tokens));
