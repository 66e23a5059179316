import { type ReactNode, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { createAuthStore } from './authStore';
import { requiresPasswordReset, requiresPasswordSetup } from './passwordSetup';
import { createSignInActions } from './signInActions';
import { backendConfigured } from './supabase';
import { AuthContext, type AuthContextValue } from './useAuth';

/** Knows who uses the app: a signed-in user, a person without an account, or nobody yet. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [keeper] = useState(createAuthStore);
  const [signInActions] = useState(() => createSignInActions(keeper.dispatch));
  const state = useSyncExternalStore(keeper.subscribe, keeper.snapshot, keeper.snapshot);
  useEffect(() => keeper.start(), [keeper]);

  const value = useMemo<AuthContextValue>(() => {
    const { session } = state;
    return {
      configured: backendConfigured,
      loading: state.sessionLoading || state.localModeLoading,
      recovery: state.recovery,
      session,
      localMode: state.localMode && session === null,
      passwordSetupRequired: requiresPasswordSetup(session, state.setupOwner),
      passwordResetRequired: requiresPasswordReset(session, state.resetOwner),
      markPasswordSetupRequired() {
        if (session) keeper.dispatch({ type: 'demanded-password', owner: session.user.id });
      },
      enterLocalMode: () => keeper.enterLocalMode(session),
      leaveLocalMode: keeper.leaveLocalMode,
      signOut: () => keeper.signOut(session),
      ...signInActions,
    };
  }, [state, keeper, signInActions]);

  return <AuthContext.Provider value={value}>{children}</AuthContext.Provider>;
}
