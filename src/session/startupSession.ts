import { guestOwnerId } from '@/src/ledger/guestFinance';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { getSecret } from '@/src/platform/secrets';
import { readSession } from './recoverDeviceSession';
import { secureAuthStorage } from './secureAuthStorage';
import { authStorageKey, backendAuth, getValidSession } from './supabase';
import { renewBeforeUse } from './tokenRenewal';
import type { AuthSession } from './useAuth';

export const LOCAL_MODE_KEY = 'tandry_local_mode_v1';

/** Whether the app was last used "on this device", without an account. */
export const storedLocalMode = createPrefetch(async () => (await getSecret(LOCAL_MODE_KEY)) === 'true');

const storedSession = createPrefetch(async () =>
  authStorageKey === null ? null : secureAuthStorage.getItem(authStorageKey),
);

/** Whose data the first screens will want, long before it is sure that this person may still come in. */
export async function lastOwner(): Promise<string | null> {
  const [localMode, session] = await Promise.all([storedLocalMode.prefetch(), storedSession.prefetch()]);
  return localMode ? guestOwnerId : (readSession(session)?.user.id ?? null);
}

/** The session to start with. One that is over counts as well, and is renewed while the first screens are drawn. */
export async function deviceSession(): Promise<{ data: { session: AuthSession | null }; error: unknown }> {
  const stored = await storedSession.take();
  const session = readSession(stored);
  if (stored !== null && !session) return (await backendAuth()).getSession();
  if (session) renewBeforeUse(session, getValidSession)();
  return { data: { session }, error: null };
}
