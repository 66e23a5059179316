import { useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { routes } from '@/src/design/routes';
import { useBlockBackButton } from '@/src/design/useBlockBackButton';
import { useIsMounted } from '@/src/design/useIsMounted';
import { useSingleAction } from '@/src/design/useSingleAction';
import { tandryApi } from '@/src/session/tandryApi';
import { type AuthSession, useAuth } from '@/src/session/useAuth';
import { useOwnerCacheRecovery } from '@/src/shell/gates/OwnerCacheBoundary';
import { deleteAccountWithLocalRetirement } from './deleteAccount';
import { retireAccountLocalData } from './retireAccountLocalData';

/** What the person reads, as a key of the texts. */
export type DeletionStatus =
  | 'confirmError'
  | 'unavailable'
  | 'cleanupFailed'
  | 'remoteUnconfirmed'
  | 'deletedSignOut'
  | 'sessionChanged';

export const isConfirmation = (typed: string) =>
  ['DELETE', 'XÓA TÀI KHOẢN'].includes(typed.trim().toUpperCase().normalize('NFC'));

export function useAccountDeletion() {
  const { session, signOut } = useAuth();
  const router = useRouter();
  const handOver = useOwnerCacheRecovery();
  const isOpen = useIsMounted();
  const { busy, run } = useSingleAction<'remove'>();
  const [typed, setTyped] = useState('');
  /** The account is gone from the server; only this device has yet to sign out. */
  const [deleted, setDeleted] = useState(false);
  const [status, setStatus] = useState<DeletionStatus | null>(null);
  // Leaving in between would leave an app without its data, and nobody to say so.
  useBlockBackButton(busy !== null);

  const user = session?.user.id ?? null;
  const present = useRef(user);
  useEffect(() => {
    present.current = user;
    return () => {
      present.current = null;
    };
  }, [user]);

  const finishSignOut = async () => {
    try {
      await signOut();
    } catch {
      if (isOpen()) setStatus('deletedSignOut');
      return;
    }
    if (isOpen()) router.replace(routes.login);
    return 'left';
  };

  const removeAccount = async (account: AuthSession) => {
    const owner = account.user.id;
    const outcome = await deleteAccountWithLocalRetirement({
      isCurrent: () => isOpen() && present.current === owner,
      retireLocal: () => retireAccountLocalData(owner),
      async deleteRemote() {
        // The token may have been renewed since the press.
        const reply = await tandryApi!.deleteAccount(account.access_token);
        if (reply?.deleted !== true) throw new Error('Unconfirmed account deletion');
      },
      signOut,
    });
    if (!isOpen() || (present.current && present.current !== owner)) return;
    if (outcome.status === 'session-changed') {
      setStatus('sessionChanged');
    } else if (outcome.status === 'local-cleanup-failed') {
      setStatus('cleanupFailed');
      handOver(owner, false, 'cleanupFailed');
    } else if (outcome.status === 'remote-unconfirmed') {
      setStatus('remoteUnconfirmed');
      handOver(owner);
    } else {
      setDeleted(true);
      if (outcome.signedOut) {
        router.replace(routes.login);
        return 'left';
      }
      setStatus('deletedSignOut');
      handOver(owner, true);
    }
  };

  const remove = () => {
    if (busy) return;
    if (!deleted && !isConfirmation(typed)) return setStatus('confirmError');
    if (!deleted && !(session && tandryApi)) return setStatus('unavailable');
    void run('remove', async () => {
      setStatus(null);
      return deleted ? finishSignOut() : removeAccount(session!);
    });
  };

  return { typed, setTyped, deleted, status, busy: busy !== null, remove };
}
