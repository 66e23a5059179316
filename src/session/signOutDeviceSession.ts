/*
 * Ends the session on this device even if the server can't be reached. During the sign-out, a
 * shared flag makes the fetch wrapper answer outages with status 401, which Supabase's signOut
 * accepts as already signed out.
 */
import type { SupabaseClient } from '@supabase/supabase-js';

let isSigningOut = false;

/** Lets the user sign out while offline. */
export const fetchAllowingSignOut =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const createUnauthorizedReply = () => new Response('{}', { status: 401 });
    try {
      const reply = await send(input, init);
      return isSigningOut && reply.status >= 500 ? createUnauthorizedReply() : reply;
    } catch (error) {
      if (isSigningOut) return createUnauthorizedReply();
      throw error;
    }
  };

/** Signs the user out on this device only. Throws an error if another user is signed in. */
export async function signOutDeviceSession(device: {
  auth: Pick<SupabaseClient['auth'], 'signOut'>;
  expectedOwner?: string;
  storageKey: string;
  storage: { getItem(key: string): Promise<string | null> };
}): Promise<void> {
  // Checked before anything changes. A missing session passes, but an unreadable one has no user
  // id and so fails if an owner is expected.
  const storedSession = await device.storage.getItem(device.storageKey);
  if (
    device.expectedOwner !== undefined &&
    storedSession !== null &&
    getStoredUserId(storedSession) !== device.expectedOwner
  ) {
    throw new Error('Device sign-out owner changed');
  }

  isSigningOut = true;
  try {
    const { error } = await device.auth.signOut({ scope: 'local' });
    if (error) throw error;
  } finally {
    // Also needed after an error. Otherwise, later outages would still be reported as 401.
    isSigningOut = false;
  }
}

function getStoredUserId(storedSession: string): unknown {
  try {
    return JSON.parse(storedSession).user.id;
  } catch {
    return undefined;
  }
}
