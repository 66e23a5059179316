import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { useAuth } from '@/src/session/useAuth';
import {
  createGuestFinanceStore,
  type GuestChange,
  type GuestFinanceState,
  type ReplaceFinanceOptions,
} from './guestFinanceStore';

interface GuestFinanceContextValue extends GuestFinanceState {
  /** Applies one change, saves the document, and returns it. */
  commit(change: GuestChange): Promise<GuestFinance>;
  replace(document: GuestFinance, options?: ReplaceFinanceOptions): Promise<void>;
  /** Tries to load the document again after an error. */
  reload(): void;
}

export const GuestFinanceContext = createContext<GuestFinanceContextValue | null>(null);

/** Provides all records of device-only mode, in which the user has no account. */
export function GuestFinanceProvider({ children }: { children: ReactNode }) {
  const { localMode } = useAuth();
  const [store] = useState(() => createGuestFinanceStore(localMode));
  const guestFinanceState = useSyncExternalStore(store.subscribe, store.read);
  const reloadGuestFinance = useCallback(() => {
    // The error is ignored here, because the store reports it.
    store.load().catch(() => {});
  }, [store]);
  useEffect(() => {
    if (localMode) reloadGuestFinance();
  }, [localMode, reloadGuestFinance]);

  const { commit, replace } = store;
  const value = useMemo(
    () => ({ ...guestFinanceState, commit, replace, reload: reloadGuestFinance }),
    [guestFinanceState, commit, replace, reloadGuestFinance],
  );
  return <GuestFinanceContext value={value}>{children}</GuestFinanceContext>;
}

export function useGuestFinance(): GuestFinanceContextValue {
  const value = useContext(GuestFinanceContext);
  if (!value) throw new Error('useGuestFinance must be used inside GuestFinanceProvider.');
  return value;
}
