import type { AuthChangeEvent, SupabaseClient } from '@supabase/supabase-js';
import { getLaunchLink, isForeground, onForegroundChange, onLinkOpened } from '@/src/platform/device';
import { setSecret } from '@/src/platform/secrets';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { signInFromCallback } from './authCallback';
import { type AuthEvent, type AuthState, authReducer, createInitialAuthState } from './authState';
import { signOutOfGoogle } from './googleSignIn';
import { clearRecovery, readRecovery, saveRecovery } from './passwordRecovery';
import { recoverDeviceSession } from './recoverDeviceSession';
import { secureAuthStorage } from './secureAuthStorage';
import { signOutDeviceSession } from './signOutDeviceSession';
import { LOCAL_MODE_KEY, loadStartupSession, localModePrefetch } from './startupSession';
import { authStorageKey, getValidSession, onBackendCreated, supabase, withSessionLock } from './supabase';
import { renewTokenBeforeUse } from './tokenRenewal';
import type { AuthSession } from './useAuth';

const CONNECT_RETRY_MS = 1000;
const CONNECT_DELAY_MS = 2000;

const needsNewPassword = ({ hasOpenedRecoveryLink, passwordResetUserId }: AuthState) =>
  hasOpenedRecoveryLink || passwordResetUserId !== null;

/** Stores whether the user is signed in, and provides the functions to sign in and out. */
export function createAuthStore() {
  const { snapshot, subscribe, publish } = createSnapshotStore(
    createInitialAuthState(authStorageKey !== null),
  );
  const dispatch = (event: AuthEvent) => {
    const neededNewPasswordBefore = needsNewPassword(snapshot());
    publish(authReducer(snapshot(), event));
    if (event.type === 'reset-code-accepted') {
      saveRecovery({ owner: event.owner, byCode: true }).catch(() => {});
    }
    if (neededNewPasswordBefore && !needsNewPassword(snapshot())) clearRecovery().catch(() => {});
  };

  /** Loads the session and keeps it up to date. Returns a function that stops the updates. */
  function start(): () => void {
    let isRunning = true;
    let sessionEventCount = 0;
    const cleanupFunctions: (() => void)[] = [];

    localModePrefetch
      .take()
      .catch(() => false)
      .then((localMode) => {
        if (isRunning) dispatch({ type: 'local-mode-loaded', localMode });
      });

    // The Supabase client waits for this function, so this function must not wait for the client.
    const onSessionEvent = (sessionEvent: AuthChangeEvent, session: AuthSession | null) => {
      if (!isRunning || (sessionEvent === 'INITIAL_SESSION' && !session)) return;
      sessionEventCount += 1;
      if (session) setSecret(LOCAL_MODE_KEY, 'false').catch(() => {});
      if (session && sessionEvent === 'PASSWORD_RECOVERY')
        saveRecovery({ owner: session.user.id }).catch(() => {});
      const currentSession = snapshot().session;
      const hasOnlyNewTokens =
        sessionEvent === 'TOKEN_REFRESHED' ||
        sessionEvent === 'INITIAL_SESSION' ||
        // The Supabase client reports a sign-in even if the app already knows the session.
        (sessionEvent === 'SIGNED_IN' && currentSession?.access_token === session?.access_token);
      if (hasOnlyNewTokens && currentSession && currentSession.user.id === session?.user.id) {
        // Updates the existing object, because a new object would make the app load all data again.
        Object.assign(currentSession, session);
        dispatch({ type: 'tokens-renewed' });
        return;
      }
      dispatch({ type: 'session-changed', sessionEvent, session });
    };

    /** Loads the Supabase client. Tries again until this succeeds. */
    const connectToBackend = async (): Promise<SupabaseClient | null> => {
      while (isRunning) {
        try {
          return await supabase();
        } catch {
          await new Promise((resolve) => setTimeout(resolve, CONNECT_RETRY_MS));
        }
      }
      return null;
    };

    const subscribeToSessionEvents = ({ auth }: SupabaseClient) => {
      if (!isRunning) return;
      const { data } = auth.onAuthStateChange(onSessionEvent);
      const setAutoRefresh = (isInForeground: boolean) =>
        isInForeground ? auth.startAutoRefresh() : auth.stopAutoRefresh();
      if (isForeground()) setAutoRefresh(true);
      cleanupFunctions.push(() => data.subscription.unsubscribe(), onForegroundChange(setAutoRefresh));
    };

    const prepareTokenRenewal = (isInForeground: boolean) => {
      const { session } = snapshot();
      if (session && !isInForeground) renewTokenBeforeUse(session, getValidSession);
    };

    const handleLink = (url: string) => {
      signInFromCallback(url).catch(() => dispatch({ type: 'link-failed' }));
    };

    if (authStorageKey) {
      const isCurrent = () => isRunning && sessionEventCount === 0;
      cleanupFunctions.push(
        onBackendCreated(subscribeToSessionEvents),
        onForegroundChange(prepareTokenRenewal),
      );
      const recoveredSession = recoverDeviceSession({
        getSession: loadStartupSession,
        readPersisted: () => secureAuthStorage.getItem(authStorageKey!),
        isCurrent,
      });
      Promise.all([recoveredSession, readRecovery().catch(() => null)]).then(([session, storedRecovery]) => {
        if (!isRunning) return;
        const recovery = session?.user.id === storedRecovery?.owner ? storedRecovery : null;
        if (isCurrent()) dispatch({ type: 'session-restored', session, recovery });
        // The Supabase client is loaded later, so that it doesn't delay the first screens.
        const timer = setTimeout(connectToBackend, CONNECT_DELAY_MS);
        cleanupFunctions.push(() => clearTimeout(timer));
      });
      cleanupFunctions.push(onLinkOpened(handleLink));
      getLaunchLink().then((url) => {
        if (isRunning && url) handleLink(url);
      });
    }

    return () => {
      isRunning = false;
      for (const cleanUp of cleanupFunctions) cleanUp();
    };
  }

  return {
    snapshot,
    subscribe,
    dispatch,
    start,

    async enterLocalMode(session: AuthSession | null) {
      if (session) throw new Error('Sign out before switching to local mode.');
      await setSecret(LOCAL_MODE_KEY, 'true');
      dispatch({ type: 'local-mode-entered' });
    },

    async leaveLocalMode() {
      await setSecret(LOCAL_MODE_KEY, 'false');
      dispatch({ type: 'local-mode-left' });
    },

    /** Signs the user out. The user's data stays on the device. */
    async signOut(session: AuthSession | null) {
      await withSessionLock((auth) =>
        signOutDeviceSession({
          auth,
          expectedOwner: session?.user.id,
          storageKey: authStorageKey!,
          storage: secureAuthStorage,
        }),
      );
      dispatch({ type: 'signed-out' });
      await signOutOfGoogle();
    },
  };
}
