import { type AuthSession, useAuth } from '@/src/session/useAuth';

/** Returns the session if it belongs to this owner. Null for another user and in device-only mode. */
export function useOwnerSession(owner: string): AuthSession | null {
  const { session, localMode } = useAuth();
  return session?.user.id === owner && !localMode ? session : null;
}
