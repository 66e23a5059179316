import type { SupabaseClient } from '@supabase/supabase-js';
import { createContext, type ReactNode, use, useCallback, useEffect, useRef, useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';
import { getBackendAuth } from '@/src/session/supabase';
import { useAuth } from '@/src/session/useAuth';
import { isOfflineCacheOwnerRetired, recoverOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { hasLoadedStartupCache } from '@/src/vault/startupCache';
import { bootstrapIntentGate } from './bootstrapIntentGate';
import { useDeviceLock } from './DeviceLockProvider';
import { OwnerRecoveryScreen, type RecoveryAction, type RecoveryMessage } from './OwnerRecoveryScreen';

type Status = 'checking' | 'ready' | 'retired' | 'error' | 'deleted';

/** Shows a recovery screen in place of the app, for example after the account was deleted. */
type OwnerCacheRecovery = (owner: string, deleted?: boolean, message?: RecoveryMessage) => void;

const RecoveryContext = createContext<OwnerCacheRecovery>(() => {});

export const useOwnerCacheRecovery = (): OwnerCacheRecovery => use(RecoveryContext);

/** Blocks the app if the account's data was deleted from this device. */
export function OwnerCacheBoundary({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const owner = session?.user.id;
  if (!owner) return children;
  return (
    <SignedInOwnerCacheBoundary key={owner} owner={owner}>
      {children}
    </SignedInOwnerCacheBoundary>
  );
}

function SignedInOwnerCacheBoundary({ owner, children }: { owner: string; children: ReactNode }) {
  const { session, signOut } = useAuth();
  const deviceLock = useDeviceLock();
  // Opens the app immediately if the data from the last start is available.
  const [status, setStatus] = useState<Status>(() => (hasLoadedStartupCache(owner) ? 'ready' : 'checking'));
  const [message, setMessage] = useState<RecoveryMessage | null>(null);
  const { busy, run } = useSingleAction<RecoveryAction>();
  const isMounted = useRef(true);

  useEffect(() => {
    isMounted.current = true;
    isOfflineCacheOwnerRetired(owner).then(
      (retired) => setStatus(retired ? 'retired' : 'ready'),
      () => setStatus('error'),
    );
    return () => {
      isMounted.current = false;
    };
  }, [owner]);

  useEffect(() => {
    if (status !== 'ready') bootstrapIntentGate.notReady();
  }, [status]);

  const showRecoveryScreen = useCallback<OwnerCacheRecovery>(
    (affectedOwner, deleted = false, reason = 'remoteUnconfirmed') => {
      if (affectedOwner !== owner) return;
      setMessage(deleted ? null : reason);
      setStatus(deleted ? 'deleted' : 'retired');
    },
    [owner],
  );

  /** Runs one step of the recovery. If the step fails, the user sees `failureMessage`. */
  const runRecoveryStep = (
    kind: RecoveryAction,
    step: () => Promise<void>,
    failureMessage: RecoveryMessage,
  ) =>
    run(kind, async () => {
      setMessage(null);
      await step().catch(() => setMessage(failureMessage));
    });

  const verifyAccount = async () => {
    const isVerified = await recoverOfflineCacheOwner(
      owner,
      async () => verifyCacheRecoveryOwner(await getBackendAuth(), session?.access_token ?? ''),
      () => isMounted.current,
    );
    if (!isVerified) throw new Error('The account is not verified.');
    // The setting for the app lock may have been deleted, so it is loaded again.
    await deviceLock.refresh();
    setStatus('ready');
  };

  if (status === 'ready') return <RecoveryContext value={showRecoveryScreen}>{children}</RecoveryContext>;
  return (
    <OwnerRecoveryScreen
      status={status}
      message={message}
      action={busy}
      onVerify={() => runRecoveryStep('verify', verifyAccount, 'verifyFailed')}
      onSignOut={() => runRecoveryStep('signout', signOut, 'recoverySignOutFailed')}
    />
  );
}

/** Asks the server whether the account still exists. Returns the user's id. */
export async function verifyCacheRecoveryOwner(
  auth: Pick<SupabaseClient['auth'], 'getUser'>,
  accessToken: string,
): Promise<string> {
  const { data, error } = accessToken ? await auth.getUser(accessToken) : { data: null, error: null };
  if (error || !data?.user?.id) throw new Error('Account verification unavailable');
  return data.user.id;
}
