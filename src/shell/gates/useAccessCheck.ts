import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';
import { ApiError } from '@/src/session/apiClient';
import { isPasswordSetupRequiredError } from '@/src/session/passwordSetup';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import {
  ACCESS_RECHECK_MS,
  deleteMobileAccess,
  mobileAccessAllowed,
  readMobileAccessTime,
  saveMobileAccess,
} from './mobileAccess';

const initialAccessState = {
  verifiedOwner: null as string | null,
  /** The user whose stored permission was already loaded, or null. */
  storageReadFor: null as string | null,
  checking: true,
  rejected: false,
  unverified: false,
};

/** Asks the server whether the user may use the app. */
export function useAccessCheck() {
  const { session, signOut, markPasswordSetupRequired } = useAuth();
  const owner = session?.user.id;
  const token = session?.access_token;
  const [access, setAccess] = useState(initialAccessState);
  const [attempt, setAttempt] = useState(0);
  /** The last user who was allowed to use the app, and the time of the server's reply. */
  const lastPermission = useRef<{ owner: string; checkedAt: number } | null>(null);
  const updateAccess = (patch: Partial<typeof initialAccessState>) =>
    setAccess((previous) => ({ ...previous, ...patch }));

  const allowAccess = (user: string, checkedAt: number) => {
    lastPermission.current = { owner: user, checkedAt };
    updateAccess({ verifiedOwner: user, rejected: false, unverified: false });
  };

  const rejectAccess = async (user: string) => {
    lastPermission.current = null;
    updateAccess({ verifiedOwner: null, rejected: true, unverified: false });
    // Errors are ignored, because the user can also sign out with a button on the next screen.
    await deleteMobileAccess(user).catch(() => {});
    await signOut().catch(() => {});
  };

  const checkAccess = useEffectEvent(async (user: string, accessToken: string, isCurrent: () => boolean) => {
    let isAllowed = lastPermission.current?.owner === user;
    if (!isAllowed) {
      const checkedAt = await readMobileAccessTime(user, Date.now());
      if (!isCurrent()) return;
      updateAccess({ storageReadFor: user });
      if (checkedAt !== null) {
        allowAccess(user, checkedAt);
        updateAccess({ checking: false });
        isAllowed = true;
      }
    }
    try {
      if (!tandryApi) throw new Error('API unavailable');
      const reply = await tandryApi.accountAccess(accessToken);
      if (!isCurrent()) return;
      // The server's reply belongs to this account, even if another user has signed in meanwhile.
      if (mobileAccessAllowed(reply)) {
        const now = Date.now();
        allowAccess(user, now);
        await saveMobileAccess(user, now);
      } else {
        await rejectAccess(user);
      }
    } catch (error) {
      if (!isCurrent()) return;
      if (isPasswordSetupRequiredError(error as Error)) {
        markPasswordSetupRequired();
      } else if (!isAllowed) {
        const isServerUnreachable = error instanceof ApiError && (error.status === 0 || error.status >= 500);
        const checkedAt = isServerUnreachable ? await readMobileAccessTime(user, Date.now()) : null;
        if (!isCurrent()) return;
        if (checkedAt === null) updateAccess({ unverified: true });
        else allowAccess(user, checkedAt);
      }
    }
    if (isCurrent()) updateAccess({ checking: false });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt checks again
  useEffect(() => {
    if (!owner || !token) return;
    let isCurrent = true;
    void checkAccess(owner, token, () => isCurrent);
    return () => {
      isCurrent = false;
    };
  }, [owner, token, attempt]);

  const checkAgain = () => setAttempt((count) => count + 1);
  const retry = () => {
    updateAccess({ checking: true, unverified: false });
    checkAgain();
  };

  const onForeground = useEffectEvent((foreground: boolean) => {
    if (!foreground || !owner) return;
    if (lastPermission.current?.owner !== owner) retry();
    else if (Date.now() - lastPermission.current.checkedAt >= ACCESS_RECHECK_MS) checkAgain();
  });
  useEffect(() => onForegroundChange((foreground) => onForeground(foreground)), []);

  return {
    ...access,
    /** True until the stored permission is loaded. */
    isReadingStorage: owner !== undefined && access.storageReadFor !== owner,
    retry,
    leaveAccount() {
      signOut().then(
        () => updateAccess({ rejected: false, unverified: false }),
        () => updateAccess({ unverified: true }),
      );
    },
  };
}
