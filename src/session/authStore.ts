import type { AuthChangeEvent, SupabaseClient } from '@supabase/supabase-js';
import { getLaunchLink, isForeground, onForegroundChange, onLink } from '@/src/platform/device';
import { setSecret } from '@/src/platform/secrets';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { exchangeCallback } from './authCallback';
import { type AuthEvent, type AuthState, authReducer, initialAuthState } from './authState';
import { forgetGoogleAccount } from './googleSignIn';
import { clearRecovery, readRecovery, saveRecovery } from './passwordRecovery';
import { recoverDeviceSession } from './recoverDeviceSession';
import { secureAuthStorage } from './secureAuthStorage';
import { signOutDeviceSession } from './signOutDeviceSession';
import { deviceSession, LOCAL_MODE_KEY, storedLocalMode } from './startupSession';
import { authStorageKey, getValidSession, onBackendCreated, supabase, withSessionLock } from './supabase';
import { renewBeforeUse } from './tokenRenewal';
import type { AuthSession } from './useAuth';

const RECONNECT_MS = 1000;
const REST_MS = 2000;

const owesPassword = ({ recovery, resetOwner }: AuthState) => recovery || resetOwner !== null;

/** Keeps the answer to who is there, and follows everything that may change it. */
export function createAuthStore() {
  const { snapshot, subscribe, publish } = createSnapshotStore(initialAuthState(authStorageKey !== null));
  const dispatch = (happening: AuthEvent) => {
    const owed = owesPassword(snapshot());
    publish(authReducer(snapshot(), happening));
    if (happening.type === 'proved-reset') {
      saveRecovery({ owner: happening.owner, byCode: true }).catch(() => {});
    }
    if (owed && !owesPassword(snapshot())) clearRecovery().catch(() => {});
  };

  /** Gives back the function that ends it. */
  function start(): () => void {
    let alive = true;
    let sessionEvents = 0;
    const endings: (() => void)[] = [];

    storedLocalMode
      .take()
      .catch(() => false)
      .then((localMode) => {
        if (alive) dispatch({ type: 'read-local-mode', localMode });
      });

    // The backend's client holds its lock while it calls this: never wait for the client in here.
    const onSessionEvent = (event: AuthChangeEvent, session: AuthSession | null) => {
      if (!alive || (event === 'INITIAL_SESSION' && !session)) return;
      sessionEvents += 1;
      if (session) setSecret(LOCAL_MODE_KEY, 'false').catch(() => {});
      if (session && event === 'PASSWORD_RECOVERY') saveRecovery({ owner: session.user.id }).catch(() => {});
      const held = snapshot().session;
      const onlyNewTokens =
        event === 'TOKEN_REFRESHED' ||
        event === 'INITIAL_SESSION' ||
        // The client has only now found the session that the app has started with.
        (event === 'SIGNED_IN' && held?.access_token === session?.access_token);
      if (onlyNewTokens && held && held.user.id === session?.user.id) {
        // The same object with new tokens: nothing that belongs to this person starts again.
        Object.assign(held, session);
        dispatch({ type: 'renewed-tokens' });
        return;
      }
      dispatch({ type: 'changed-session', event, session });
    };

    /** A browser loads the client as a script of its own, which may fail: then again, until it is there. */
    const connect = async (): Promise<SupabaseClient | null> => {
      while (alive) {
        try {
          return await supabase();
        } catch {
          await new Promise((resolve) => setTimeout(resolve, RECONNECT_MS));
        }
      }
      return null;
    };

    const follow = ({ auth }: SupabaseClient) => {
      if (!alive) return;
      const { data } = auth.onAuthStateChange(onSessionEvent);
      const refreshInForeground = (foreground: boolean) =>
        foreground ? auth.startAutoRefresh() : auth.stopAutoRefresh();
      if (isForeground()) refreshInForeground(true);
      endings.push(() => data.subscription.unsubscribe(), onForegroundChange(refreshInForeground));
    };

    const watchTokenWhileAway = (foreground: boolean) => {
      const { session } = snapshot();
      if (session && !foreground) renewBeforeUse(session, getValidSession);
    };

    const followLink = (url: string) => {
      exchangeCallback(url).catch(() => dispatch({ type: 'failed-link' }));
    };

    if (authStorageKey) {
      const isCurrent = () => alive && sessionEvents === 0;
      endings.push(onBackendCreated(follow), onForegroundChange(watchTokenWhileAway));
      const recovered = recoverDeviceSession({
        getSession: deviceSession,
        readPersisted: () => secureAuthStorage.getItem(authStorageKey!),
        isCurrent,
      });
      Promise.all([recovered, readRecovery().catch(() => null)]).then(([session, noted]) => {
        if (!alive) return;
        const recovery = session?.user.id === noted?.owner ? noted : null;
        if (isCurrent()) dispatch({ type: 'recovered-session', session, recovery });
        // From here on nobody waits for the client: loading it must not hold up the first screens.
        const timer = setTimeout(connect, REST_MS);
        endings.push(() => clearTimeout(timer));
      });
      endings.push(onLink(followLink));
      getLaunchLink().then((url) => {
        if (alive && url) followLink(url);
      });
    }

    return () => {
      alive = false;
      for (const end of endings) end();
    };
  }

  return {
    snapshot,
    subscribe,
    dispatch,
    start,

    async enterLocalMode(held: AuthSession | null) {
      if (held) throw new Error('Sign out before switching to local mode.');
      await setSecret(LOCAL_MODE_KEY, 'true');
      dispatch({ type: 'entered-local-mode' });
    },

    async leaveLocalMode() {
      await setSecret(LOCAL_MODE_KEY, 'false');
      dispatch({ type: 'left-local-mode' });
    },

    /** Signs out the person who is shown, and leaves their data on the device. */
    async signOut(held: AuthSession | null) {
      await withSessionLock((auth) =>
        signOutDeviceSession({
          auth,
          expectedOwner: held?.user.id,
          storageKey: authStorageKey!,
          storage: secureAuthStorage,
        }),
      );
      dispatch({ type: 'signed-out' });
      await forgetGoogleAccount();
    },
  };
}
