import type { Recovery } from './passwordRecovery';
import type { AuthSession } from './useAuth';

export interface AuthState {
  session: AuthSession | null;
  /** Rises when the held session got new tokens in place. */
  revision: number;
  sessionLoading: boolean;
  /** As stored; a session outranks it. */
  localMode: boolean;
  localModeLoading: boolean;
  recovery: boolean;
  /** The user whom the server told to set a first password. */
  setupOwner: string | null;
  /** A code that allows a new password is being checked. */
  provingReset: boolean;
  /** The user who proved such a code and has yet to choose the new password. */
  resetOwner: string | null;
}

/** What happened to the question of who is there. */
export type AuthEvent =
  | { type: 'read-local-mode'; localMode: boolean }
  | { type: 'entered-local-mode' }
  | { type: 'left-local-mode' }
  | { type: 'recovered-session'; session: AuthSession | null; recovery: Recovery | null }
  | { type: 'changed-session'; event: string; session: AuthSession | null }
  | { type: 'renewed-tokens' }
  | { type: 'failed-link' }
  | { type: 'demanded-password'; owner: string }
  | { type: 'set-password' }
  | { type: 'began-proving-reset' }
  | { type: 'proved-reset'; owner: string }
  | { type: 'ended-proving-reset' }
  | { type: 'replaced-password' }
  | { type: 'signed-out' };

export const initialAuthState = (backendConfigured: boolean): AuthState => ({
  session: null,
  revision: 0,
  sessionLoading: backendConfigured,
  localMode: false,
  localModeLoading: true,
  recovery: false,
  setupOwner: null,
  provingReset: false,
  resetOwner: null,
});

export function authReducer(state: AuthState, happening: AuthEvent): AuthState {
  switch (happening.type) {
    case 'read-local-mode':
      return { ...state, localMode: happening.localMode, localModeLoading: false };
    case 'entered-local-mode':
      return { ...state, localMode: true };
    case 'left-local-mode':
      return { ...state, localMode: false };
    case 'recovered-session': {
      const { session, recovery } = happening;
      return {
        ...state,
        session,
        sessionLoading: false,
        recovery: recovery !== null && !recovery.byCode,
        resetOwner: recovery?.byCode ? recovery.owner : null,
      };
    }
    case 'changed-session': {
      const { event, session } = happening;
      const provedReset = state.provingReset && event === 'SIGNED_IN' && session !== null;
      const resetOwner = provedReset ? session.user.id : state.resetOwner;
      return {
        ...state,
        session,
        sessionLoading: false,
        localMode: state.localMode && session === null,
        recovery: event === 'PASSWORD_RECOVERY',
        resetOwner: session && resetOwner,
      };
    }
    case 'renewed-tokens':
      return { ...state, revision: state.revision + 1, sessionLoading: false, localMode: false };
    case 'failed-link':
      return { ...state, sessionLoading: false };
    case 'demanded-password':
      return { ...state, setupOwner: happening.owner };
    case 'set-password':
      // Whoever came here by a code for a new password has one now.
      return { ...state, setupOwner: null, resetOwner: null };
    case 'began-proving-reset':
      return { ...state, provingReset: true };
    case 'proved-reset':
      return { ...state, resetOwner: happening.owner };
    case 'ended-proving-reset':
      return { ...state, provingReset: false };
    case 'replaced-password':
      return { ...state, recovery: false, resetOwner: null };
    case 'signed-out':
      return { ...state, setupOwner: null, resetOwner: null };
  }
}
