import { createContext, type ReactNode, use, useMemo } from 'react';
import { Cover } from '@/src/platform/Overlay';
import { useAuth } from '@/src/session/useAuth';
import { Veil } from './HideableContent';
import { LockScreen } from './LockScreen';
import { useLockSession } from './useLockSession';

interface DeviceLock {
  enabled: boolean;
  busy: boolean;
  /** Reads the person's choice again. */
  refresh(): Promise<void>;
  /** Asks the person to authenticate first. False: nothing has changed. */
  setEnabled(on: boolean): Promise<boolean>;
}

const DeviceLockContext = createContext<DeviceLock | null>(null);

export function useDeviceLock(): DeviceLock {
  const value = use(DeviceLockContext);
  if (!value) throw new Error('useDeviceLock must be used inside DeviceLockProvider.');
  return value;
}

/** Covers a signed-in person's app until the phone knows them again. */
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
  const { enabled, locked, busy, error, loaded, refresh, setEnabled, open } = useLockSession(owner);
  const value = useMemo(() => ({ enabled, busy, refresh, setEnabled }), [enabled, busy, refresh, setEnabled]);
  return (
    <DeviceLockContext value={value}>
      <Veil drawn={locked}>{children}</Veil>
      {locked && loaded ? (
        <Cover>
          <LockScreen busy={busy} error={error} onUnlock={open} />
        </Cover>
      ) : null}
    </DeviceLockContext>
  );
}
