import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useAuth } from './useAuth';

/** Whose data the app works with: an account's, the device's own in device-only mode, else nobody's. */
export function useOwner(): string | null {
  const { session, localMode } = useAuth();
  return session?.user.id ?? (localMode ? guestOwnerId : null);
}
