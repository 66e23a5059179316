import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useAuth } from './useAuth';

/** Returns the id of the current user, or null if the user must sign in first. */
export function useOwner(): string | null {
  const { session, localMode } = useAuth();
  return session?.user.id ?? (localMode ? guestOwnerId : null);
}
