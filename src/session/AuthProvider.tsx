import { type ReactNode, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { createAuthStore } from './authStore';
import { requiresPasswordReset, requiresPasswordSetup } from './passwordSetup';
import { createSignInActions } from './signInActions';
import { backendConfigured } from './supabase';
import { AuthContext, type AuthContextValue } from './useAuth';

/** Gives all components access to the session and to the sign-in functions. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [authStore] = useState(createAuthStore);
  const [signInActions] = useState(() => createSignInActions(authStore.dispatch));
  const authState = useSyncExternalStore(authStore.subscribe, authStore.snapshot, authStore.snapshot);
  useEffect(() => authStore.start(), [authStore]);

  const value = useMemo<AuthContextValue>(() => {
    const { session } = authState;
    return {
      configured: backendConfigured,
      loading: authState.isSessionLoading || authState.isLocalModeLoading,
      recovery: authState.hasOpenedRecoveryLink,
      session,
      localMode: authState.localMode && session === null,
      passwordSetupRequired: requiresPasswordSetup(session, authState.passwordSetupUserId),
      passwordResetRequired: requiresPasswordReset(session, authState.passwordResetUserId),
      markPasswordSetupRequired() {
        if (session) authStore.dispatch({ type: 'password-setup-required', owner: session.user.id });
      },
      enterLocalMode: () => authStore.enterLocalMode(session),
      leaveLocalMode: authStore.leaveLocalMode,
      signOut: () => authStore.signOut(session),
      ...signInActions,
    };
  }, [authState, authStore, signInActions]);

  return <AuthContext.Provider value={value}>{children}</AuthContext.Provider>;
}
