import { guestOwnerId } from '@/src/ledger/guestFinance';
import { askedAhead } from '@/src/platform/askedAhead';
import { getSecret } from '@/src/platform/secrets';
import { outOfReach } from './outOfReach';
import { readSession } from './recoverDeviceSession';
import { secureAuthStorage } from './secureAuthStorage';
import { authStorageKey, backendAuth } from './supabase';
import type { AuthSession } from './useAuth';

export const LOCAL_MODE_KEY = 'tandry_local_mode_v1';

/** Whether the app was last used "on this device", without an account. */
export const storedLocalMode = askedAhead(async () => (await getSecret(LOCAL_MODE_KEY)) === 'true');

const storedSession = askedAhead(async () =>
  authStorageKey === null ? null : secureAuthStorage.getItem(authStorageKey),
);

/** Whose data the first screens will want, long before it is sure that this person may still come in. */
export async function lastOwner(): Promise<string | null> {
  const [localMode, session] = await Promise.all([storedLocalMode.ask(), storedSession.ask()]);
  return localMode ? guestOwnerId : (readSession(session)?.user.id ?? null);
}

/** The client renews what ends sooner than this. */
const almostOverMs = 120_000;

/** What the backend's client says about the stored session. Where it would only repeat it, it isn't asked. */
export async function deviceSession(): Promise<{ data: { session: AuthSession | null }; error: unknown }> {
  const stored = await storedSession.take();
  const session = readSession(stored);
  const lasts = session !== null && session.expires_at! * 1000 - Date.now() > almostOverMs;
  const asStored = { data: { session }, error: null };
  if (stored === null || lasts) return asStored;
  // A browser loads the client as a script of its own. As long as that fails, nobody has said that the session is over.
  const auth = await backendAuth().catch(() => null);
  // Whoever opens the app without a connection doesn't wait until the client gives up.
  return auth ? Promise.race([auth.getSession(), outOfReach.then(() => asStored)]) : asStored;
}
