import type { AuthError, SupabaseClient } from '@supabase/supabase-js';
import { type PublicConfig, readPublicConfig } from '@/src/config/publicConfig';
import { randomBytes, sha256 } from '@/src/platform/encryption';
import { fetchUncached } from '@/src/platform/fetchUncached';
import { createLock } from '@/src/platform/locks';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { fetchIgnoringServerClock } from './fetchIgnoringServerClock';
import { fetchKeepingSession } from './fetchKeepingSession';
import { createBoundedFetch, routeByBaseUrl } from './fetchWithTimeout';
import { needsRenewal } from './needsRenewal';
import { secureAuthStorage } from './secureAuthStorage';
import { fetchReportingOutages } from './signInOutage';
import { fetchAllowingSignOut } from './signOutDeviceSession';
import type { AuthSession, SessionTokens } from './useAuth';

const config = readPublicConfig();

/** False in a build that names no backend: then nobody can sign in, and the app lives on the device alone. */
export const backendConfigured = config !== null;

/** Where the session lies in `secureAuthStorage`. */
export const authStorageKey = config && `sb-${new URL(config.supabaseUrl).hostname.split('.')[0]}-auth-token`;

let client: Promise<SupabaseClient> | null = null;
const made = createSnapshotStore<SupabaseClient | null>(null);

/** Hands over the client as soon as there is one, before anybody can ask it for something. Gives the way to stop. */
export function onBackendCreated(follower: (backend: SupabaseClient) => void): () => void {
  const tell = () => {
    const backend = made.snapshot();
    if (backend) follower(backend);
  };
  tell();
  return made.subscribe(tell);
}

/** The hosted backend's client, loaded when it is first asked for; null in a build that names no backend. */
export async function supabase(): Promise<SupabaseClient | null> {
  if (!config) return null;
  client ??= connect(config).catch((error) => {
    client = null;
    throw error;
  });
  return client;
}

async function connect({ supabaseUrl, supabasePublishableKey }: PublicConfig) {
  provideWebCrypto();
  const { createClient } = await import('@supabase/supabase-js');
  const base = supabaseUrl.replace(/\/$/, '');
  const bounded = createBoundedFetch(fetchUncached);
  // Uploads and downloads may take their time; signing a link takes a moment or never ends.
  const storage = routeByBaseUrl(`${base}/storage/v1/object/sign`, bounded, fetchUncached);
  const service = fetchAllowingSignOut(fetchIgnoringServerClock(fetchKeepingSession(bounded)));
  const steps = createLock();
  const backend = createClient(supabaseUrl, supabasePublishableKey, {
    global: { fetch: routeByBaseUrl(`${base}/auth/v1`, fetchReportingOutages(service), storage) },
    auth: {
      storageKey: authStorageKey ?? undefined,
      storage: secureAuthStorage,
      // Waits for its turn however long it takes: giving up would fail a sign-in behind a slow renewal.
      lock: (_name, _patienceMs, task) => steps(task),
      autoRefreshToken: true,
      persistSession: true,
      detectSessionInUrl: false,
      // A code in a link is of use only on the device that asked for it: a foreign link signs nobody in.
      flowType: 'pkce',
    },
  });
  made.publish(backend);
  return backend;
}

/** Without Web Crypto, as on the phone, the client would draw the secrets of a sign-in from Math.random. */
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

export async function backendAuth(): Promise<SupabaseClient['auth']> {
  const backend = await supabase();
  if (!backend) throw new Error('Supabase public configuration is missing.');
  return backend.auth;
}

/** The session with a token that is good; null where there is none to be had. */
export async function getValidSession(): Promise<AuthSession | null> {
  const auth = await backendAuth();
  const { session } = (await auth.getSession()).data;
  // The client doesn't notice that the phone's clock was set back.
  return session && needsRenewal(session) ? (await auth.refreshSession()).data.session : session;
}

const inTurn = createLock();

/** Changes of the session run one after another, in the order in which they were asked for. */
export const withSessionLock = <Result>(
  task: (auth: SupabaseClient['auth']) => Promise<Result>,
): Promise<Result> => inTurn(async () => task(await backendAuth()));

/** What the backend answered; its error is thrown. */
export async function unwrapReply<Reply extends { data: unknown; error: AuthError | null }>(
  reply: Promise<Reply>,
) {
  const { data, error } = await reply;
  if (error) throw error;
  return data as Extract<Reply, { error: null }>['data'];
}

/**
 * Signs in with tokens that came another way than from the sign-in service. It renews them at once: only its answers say
 * how long a token lasts, and not just until when by somebody else's clock.
 */
export const signInWithTokens = (auth: SupabaseClient['auth'], tokens: SessionTokens) =>
  unwrapReply(auth.refreshSession(tokens));
