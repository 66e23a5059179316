import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';
import { ApiError } from '@/src/session/apiClient';
import { isPasswordSetupRequiredError } from '@/src/session/passwordSetup';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import {
  ACCESS_RECHECK_MS,
  deletePass,
  mobileAccessAllowed,
  storedPassTime,
  storePass,
} from './mobileAccess';

const atStart = {
  verifiedOwner: null as string | null,
  /** Whose stored pass was looked for. */
  soughtFor: null as string | null,
  checking: true,
  refused: false,
  unverified: false,
};

/** Asks the server whether the signed-in account may use the app: at once, and again while it is used. */
export function useAccessCheck() {
  const { session, signOut, markPasswordSetupRequired } = useAuth();
  const owner = session?.user.id;
  const token = session?.access_token;
  const [access, setAccess] = useState(atStart);
  const [round, setRound] = useState(0);
  /** The newest yes that is known in this run. */
  const pass = useRef<{ owner: string; checkedAt: number } | null>(null);
  const change = (patch: Partial<typeof atStart>) => setAccess((held) => ({ ...held, ...patch }));

  const letIn = (user: string, checkedAt: number) => {
    pass.current = { owner: user, checkedAt };
    change({ verifiedOwner: user, refused: false, unverified: false });
  };

  const turnAway = async (user: string) => {
    pass.current = null;
    change({ verifiedOwner: null, refused: true, unverified: false });
    // Neither failure may leave the person without a way on: the screen offers to sign out again.
    await deletePass(user).catch(() => {});
    await signOut().catch(() => {});
  };

  const check = useEffectEvent(async (user: string, accessToken: string, isCurrent: () => boolean) => {
    let holdsPass = pass.current?.owner === user;
    if (!holdsPass) {
      const checkedAt = await storedPassTime(user, Date.now());
      if (!isCurrent()) return;
      change({ soughtFor: user });
      if (checkedAt !== null) {
        letIn(user, checkedAt);
        change({ checking: false });
        holdsPass = true;
      }
    }
    try {
      if (!tandryApi) throw new Error('API unavailable');
      const reply = await tandryApi.accountAccess(accessToken);
      if (!isCurrent()) return;
      // From here on the answer is carried through, whoever signs in meanwhile.
      if (mobileAccessAllowed(reply)) {
        const now = Date.now();
        letIn(user, now);
        await storePass(user, now);
      } else {
        await turnAway(user);
      }
    } catch (error) {
      if (!isCurrent()) return;
      if (isPasswordSetupRequiredError(error as Error)) {
        markPasswordSetupRequired();
      } else if (!holdsPass) {
        const outOfReach = error instanceof ApiError && (error.status === 0 || error.status >= 500);
        const checkedAt = outOfReach ? await storedPassTime(user, Date.now()) : null;
        if (!isCurrent()) return;
        if (checkedAt === null) change({ unverified: true });
        else letIn(user, checkedAt);
      }
    }
    if (isCurrent()) change({ checking: false });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new round checks again
  useEffect(() => {
    if (!owner || !token) return;
    let current = true;
    void check(owner, token, () => current);
    return () => {
      current = false;
    };
  }, [owner, token, round]);

  const checkAgain = () => setRound((rounds) => rounds + 1);
  const retry = () => {
    change({ checking: true, unverified: false });
    checkAgain();
  };

  const returned = useEffectEvent((foreground: boolean) => {
    if (!foreground || !owner) return;
    if (pass.current?.owner !== owner) retry();
    else if (Date.now() - pass.current.checkedAt >= ACCESS_RECHECK_MS) checkAgain();
  });
  useEffect(() => onForegroundChange((foreground) => returned(foreground)), []);

  return {
    ...access,
    /** A moment at each start, after which most people are let in. */
    seeking: owner !== undefined && access.soughtFor !== owner,
    retry,
    leave() {
      signOut().then(
        () => change({ refused: false, unverified: false }),
        () => change({ unverified: true }),
      );
    },
  };
}
