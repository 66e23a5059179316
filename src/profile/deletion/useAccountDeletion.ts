/*
 * Controls the deletion of an account for the screen that shows it. `deleteAccount` checks the
 * confirmation and the session, then runs the deletion, or just the sign-out if the account is
 * already deleted. `performDeletion` supplies the steps to `deleteAccountWithLocalRetirement` and
 * turns the outcome into a message, a recovery screen or a move to the login screen. The user may
 * change while this is running, so the current user is checked again between the steps and before
 * the state is updated.
 */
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

/** The translation key of the message that the user sees. */
export type DeletionStatus =
  | 'confirmError'
  | 'unavailable'
  | 'cleanupFailed'
  | 'remoteUnconfirmed'
  | 'deletedSignOut'
  | 'sessionChanged';

/**
 * Ignores case and outer spaces, so ` xóa tài khoản ` is valid. `normalize` joins letters with
 * accents that were typed as separate characters, which would otherwise not match.
 */
export const isValidConfirmation = (typedText: string) =>
  ['DELETE', 'XÓA TÀI KHOẢN'].includes(typedText.trim().toUpperCase().normalize('NFC'));

export function useAccountDeletion() {
  const { session, signOut } = useAuth();
  const router = useRouter();
  const showRecoveryScreen = useOwnerCacheRecovery();
  const isMounted = useIsMounted();
  const { busy, run } = useSingleAction<'remove'>();
  const [confirmation, setConfirmation] = useState('');
  /** True if the server has deleted the account, but the user is still signed in. */
  const [isDeleted, setIsDeleted] = useState(false);
  const [status, setStatus] = useState<DeletionStatus | null>(null);
  // The user can't leave this screen while the account is being deleted.
  useBlockBackButton(busy !== null);

  const userId = session?.user.id ?? null;
  // A running deletion keeps the values of the render in which it started. The ref lets it see who
  // is signed in now.
  const userIdRef = useRef(userId);
  useEffect(() => {
    userIdRef.current = userId;
    return () => {
      userIdRef.current = null;
    };
  }, [userId]);

  const finishSignOut = async () => {
    try {
      await signOut();
    } catch {
      if (isMounted()) setStatus('deletedSignOut');
      return;
    }
    if (isMounted()) router.replace(routes.login);
    return 'left';
  };

  const performDeletion = async (account: AuthSession) => {
    const owner = account.user.id;
    const result = await deleteAccountWithLocalRetirement({
      isCurrent: () => isMounted() && userIdRef.current === owner,
      retireLocal: () => retireAccountLocalData(owner),
      async deleteRemote() {
        // Reads the access token as late as possible, because it may have been renewed.
        const reply = await tandryApi!.deleteAccount(account.access_token);
        // Any reply without `deleted: true` counts as a failure, so the outcome becomes
        // `remote-unconfirmed` and not `deleted`.
        if (reply?.deleted !== true) throw new Error('Unconfirmed account deletion');
      },
      signOut,
    });
    // An empty user ID is let through, because a successful sign-out can clear it. Only a
    // different user stops the updates, so that they don't see messages about someone else's
    // account.
    if (!isMounted() || (userIdRef.current && userIdRef.current !== owner)) return;
    if (result.status === 'session-changed') {
      setStatus('sessionChanged');
    } else if (result.status === 'local-cleanup-failed') {
      setStatus('cleanupFailed');
      showRecoveryScreen(owner, false, 'cleanupFailed');
    } else if (result.status === 'remote-unconfirmed') {
      setStatus('remoteUnconfirmed');
      showRecoveryScreen(owner);
    } else {
      // Set even if the sign-out failed. From then on, the button only signs out and doesn't send
      // a second deletion.
      setIsDeleted(true);
      if (result.signedOut) {
        router.replace(routes.login);
        return 'left';
      }
      setStatus('deletedSignOut');
      showRecoveryScreen(owner, true);
    }
  };

  const deleteAccount = () => {
    if (busy) return;
    if (!isDeleted && !isValidConfirmation(confirmation)) return setStatus('confirmError');
    if (!isDeleted && !(session && tandryApi)) return setStatus('unavailable');
    void run('remove', async () => {
      setStatus(null);
      return isDeleted ? finishSignOut() : performDeletion(session!);
    });
  };

  return { confirmation, setConfirmation, isDeleted, status, busy: busy !== null, deleteAccount };
}
