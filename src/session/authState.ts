import type { PasswordRecovery } from './passwordRecovery';
import type { AuthSession } from './useAuth';

export interface AuthState {
  session: AuthSession | null;
  /** Increases each time the tokens are renewed, so that components notice the new tokens. */
  tokenRenewalCount: number;
  isSessionLoading: boolean;
  /** True if the user has chosen to use the app without an account. */
  localMode: boolean;
  isLocalModeLoading: boolean;
  hasOpenedRecoveryLink: boolean;
  /** The id of a user who must still set a first password, or null. */
  passwordSetupUserId: string | null;
  /** True while a code for resetting the password is being checked. */
  isCheckingResetCode: boolean;
  /** The id of a user who must choose a new password after a password reset, or null. */
  passwordResetUserId: string | null;
}

/** All events that can change `AuthState`. */
export type AuthEvent =
  | { type: 'local-mode-loaded'; localMode: boolean }
  | { type: 'local-mode-entered' }
  | { type: 'local-mode-left' }
  | { type: 'session-restored'; session: AuthSession | null; recovery: PasswordRecovery | null }
  | { type: 'session-changed'; sessionEvent: string; session: AuthSession | null }
  | { type: 'tokens-renewed' }
  | { type: 'link-failed' }
  | { type: 'password-setup-required'; owner: string }
  | { type: 'password-set' }
  | { type: 'reset-code-check-started' }
  | { type: 'reset-code-accepted'; owner: string }
  | { type: 'reset-code-check-ended' }
  | { type: 'password-changed' }
  | { type: 'signed-out' };

export const createInitialAuthState = (backendConfigured: boolean): AuthState => ({
  session: null,
  tokenRenewalCount: 0,
  isSessionLoading: backendConfigured,
  localMode: false,
  isLocalModeLoading: true,
  hasOpenedRecoveryLink: false,
  passwordSetupUserId: null,
  isCheckingResetCode: false,
  passwordResetUserId: null,
});

export function authReducer(state: AuthState, event: AuthEvent): AuthState {
  switch (event.type) {
    case 'local-mode-loaded':
      return { ...state, localMode: event.localMode, isLocalModeLoading: false };
    case 'local-mode-entered':
      return { ...state, localMode: true };
    case 'local-mode-left':
      return { ...state, localMode: false };
    case 'session-restored': {
      const { session, recovery } = event;
      return {
        ...state,
        session,
        isSessionLoading: false,
        hasOpenedRecoveryLink: recovery !== null && !recovery.byCode,
        passwordResetUserId: recovery?.byCode ? recovery.owner : null,
      };
    }
    case 'session-changed': {
      const { sessionEvent, session } = event;
      const isResetCodeAccepted =
        state.isCheckingResetCode && sessionEvent === 'SIGNED_IN' && session !== null;
      const passwordResetOwner = isResetCodeAccepted ? session.user.id : state.passwordResetUserId;
      return {
        ...state,
        session,
        isSessionLoading: false,
        localMode: state.localMode && session === null,
        hasOpenedRecoveryLink: sessionEvent === 'PASSWORD_RECOVERY',
        passwordResetUserId: session && passwordResetOwner,
      };
    }
    case 'tokens-renewed':
      return {
        ...state,
        tokenRenewalCount: state.tokenRenewalCount + 1,
        isSessionLoading: false,
        localMode: false,
      };
    case 'link-failed':
      return { ...state, isSessionLoading: false };
    case 'password-setup-required':
      return { ...state, passwordSetupUserId: event.owner };
    case 'password-set':
      // A user who has set a new password has also completed the password reset.
      return { ...state, passwordSetupUserId: null, passwordResetUserId: null };
    case 'reset-code-check-started':
      return { ...state, isCheckingResetCode: true };
    case 'reset-code-accepted':
      return { ...state, passwordResetUserId: event.owner };
    case 'reset-code-check-ended':
      return { ...state, isCheckingResetCode: false };
    case 'password-changed':
      return { ...state, hasOpenedRecoveryLink: false, passwordResetUserId: null };
    case 'signed-out':
      return { ...state, passwordSetupUserId: null, passwordResetUserId: null };
  }
}
