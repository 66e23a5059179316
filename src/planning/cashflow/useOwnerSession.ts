import { type AuthSession, useAuth } from '@/src/session/useAuth';

/** The session of this very owner; null for anybody else, and without an account. */
export function useSessionOf(owner: string): AuthSession | null {
  const { session, localMode } = useAuth();
  return session?.user.id === owner && !localMode ? session : null;
}
