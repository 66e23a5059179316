import { type AuthSession, useAuth } from '@/src/session/useAuth';

/** Returns the session of this user, or null if there is none. */
export function useOwnerSession(owner: string): AuthSession | null {
  const { session, localMode } = useAuth();
  return session?.user.id === owner && !localMode ? session : null;
}
