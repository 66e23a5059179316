import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useAuth } from './useAuth';

/** Returns the id of the signed-in user, or `guestOwnerId` in device-only mode, otherwise null. */
export function useOwner(): string | null {
  const { session, localMode } = useAuth();
  return session?.user.id ?? (localMode ? guestOwnerId : null);
}
