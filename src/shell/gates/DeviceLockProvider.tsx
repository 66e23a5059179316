import { createContext, type ReactNode, use, useMemo } from 'react';
import { AppCover } from '@/src/platform/Overlay';
import { useAuth } from '@/src/session/useAuth';
import { HideableContent } from './HideableContent';
import { LockScreen } from './LockScreen';
import { useLockSession } from './useLockSession';

interface DeviceLock {
  enabled: boolean;
  busy: boolean;
  /** Loads the setting for the app lock again. */
  refresh(): Promise<void>;
  /** Turns the app lock on or off. The user must authenticate first. */
  setEnabled(on: boolean): Promise<boolean>;
}

const DeviceLockContext = createContext<DeviceLock | null>(null);

export function useDeviceLock(): DeviceLock {
  const contextValue = use(DeviceLockContext);
  if (!contextValue) throw new Error('useDeviceLock must be used inside DeviceLockProvider.');
  return contextValue;
}

/** Hides the app until the user unlocks it, if the app lock is turned on. */
export function DeviceLockProvider({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const owner = session?.user.id ?? null;
  return (
    <DeviceLockSession key={owner ?? 'anonymous'} owner={owner}>
      {children}
    </DeviceLockSession>
  );
}

function DeviceLockSession({ owner, children }: { owner: string | null; children: ReactNode }) {
  const { enabled, locked, busy, error, loaded, refresh, setEnabled, unlockApp } = useLockSession(owner);
  const contextValue = useMemo(
    () => ({ enabled, busy, refresh, setEnabled }),
    [enabled, busy, refresh, setEnabled],
  );
  return (
    <DeviceLockContext value={contextValue}>
      <HideableContent hidden={locked}>{children}</HideableContent>
      {locked && loaded ? (
        <AppCover>
          <LockScreen busy={busy} error={error} onUnlock={unlockApp} />
        </AppCover>
      ) : null}
    </DeviceLockContext>
  );
}
