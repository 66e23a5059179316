import type { SupabaseClient } from '@supabase/supabase-js';

let signingOut = false;

/**
 * While a person signs out, a sign-in service that cannot be reached counts as one that no longer knows the
 * session, and the backend's client lets go of it. Otherwise it would keep trying to renew an expired session
 * for as long as there is no connection, and nobody could sign out meanwhile.
 */
export const fetchAllowingSignOut =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const forgotten = () => new Response('{}', { status: 401 });
    try {
      const reply = await send(input, init);
      return signingOut && reply.status >= 500 ? forgotten() : reply;
    } catch (error) {
      if (signingOut) return forgotten();
      throw error;
    }
  };

/** Signs out on this device alone, and only the person who is meant. */
export async function signOutDeviceSession(device: {
  auth: Pick<SupabaseClient['auth'], 'signOut'>;
  expectedOwner?: string;
  storageKey: string;
  storage: { getItem(key: string): Promise<string | null> };
}): Promise<void> {
  const stored = await device.storage.getItem(device.storageKey);
  if (device.expectedOwner !== undefined && stored !== null && ownerOf(stored) !== device.expectedOwner) {
    throw new Error('Device sign-out owner changed');
  }

  signingOut = true;
  try {
    const { error } = await device.auth.signOut({ scope: 'local' });
    if (error) throw error;
  } finally {
    signingOut = false;
  }
}

function ownerOf(stored: string): unknown {
  try {
    return JSON.parse(stored).user.id;
  } catch {
    return undefined;
  }
}
