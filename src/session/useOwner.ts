import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useAuth } from './useAuth';

/** Returns the signed-in user's id, or `guestOwnerId` in device-only mode. Null if the user must sign in first. */
export function useOwner(): string | null {
  const { session, localMode } = useAuth();
  return session?.user.id ?? (localMode ? guestOwnerId : null);
}
