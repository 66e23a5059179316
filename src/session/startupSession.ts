import { guestOwnerId } from '@/src/ledger/guestFinance';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { getSecret } from '@/src/platform/secrets';
import { parseSession } from './recoverDeviceSession';
import { secureAuthStorage } from './secureAuthStorage';
import { authStorageKey, getBackendAuth, getValidSession } from './supabase';
import { renewTokenBeforeUse } from './tokenRenewal';
import type { AuthSession } from './useAuth';

export const LOCAL_MODE_KEY = 'tandry_local_mode_v1';

/** Whether the app was last used in device-only mode. */
export const localModePrefetch = createPrefetch(async () => (await getSecret(LOCAL_MODE_KEY)) === 'true');

const sessionPrefetch = createPrefetch(async () =>
  authStorageKey === null ? null : secureAuthStorage.getItem(authStorageKey),
);

/** Returns the id of the user who has used the app last, even if that user has signed out. */
export async function getLastOwner(): Promise<string | null> {
  const [localMode, session] = await Promise.all([localModePrefetch.prefetch(), sessionPrefetch.prefetch()]);
  return localMode ? guestOwnerId : (parseSession(session)?.user.id ?? null);
}

/** Returns the stored session, even if it has expired. */
export async function loadStartupSession(): Promise<{
  data: { session: AuthSession | null };
  error: unknown;
}> {
  const storedSession = await sessionPrefetch.take();
  const session = parseSession(storedSession);
  if (storedSession !== null && !session) return (await getBackendAuth()).getSession();
  if (session) renewTokenBeforeUse(session, getValidSession)();
  return { data: { session }, error: null };
}
