import { createContext, useContext } from 'react';

/** The signed-in user and the user's tokens. */
export interface AuthSession {
  access_token: string;
  refresh_token: string;
  token_type: string;
  /** The time when the access token expires, in seconds since 1970. */
  expires_at?: number;
  /** The number of seconds for which a new access token is valid. */
  expires_in?: number;
  user: {
    id: string;
    email?: string;
    user_metadata: Record<string, unknown>;
  };
}

export type SessionTokens = Pick<AuthSession, 'access_token' | 'refresh_token'>;

export interface AuthContextValue {
  /** False if the app was built without a server. Users then can't sign in. */
  configured: boolean;
  /** True until the stored session is loaded. */
  loading: boolean;
  /** True if the user must still choose a new password after opening a password-reset link. */
  recovery: boolean;
  session: AuthSession | null;
  /** True if the user uses the app without an account. */
  localMode: boolean;
  passwordSetupRequired: boolean;
  passwordResetRequired: boolean;

  /** Must be called when the server reports that the account has no password yet. */
  markPasswordSetupRequired(): void;
  enterLocalMode(): Promise<void>;
  leaveLocalMode(): Promise<void>;
  signOut(): Promise<void>;

  /** Signs in with a password. `identifier` is an email address or a phone number. */
  signIn(identifier: string, password: string): Promise<void>;
  signInWithGoogle(): Promise<void>;
  applySessionTokens(tokens: SessionTokens): Promise<void>;
  sendEmailCode(email: string): Promise<void>;
  verifyEmailCode(email: string, code: string): Promise<void>;
  completePasswordSetup(password: string): Promise<void>;
  sendPasswordResetCode(email: string): Promise<void>;
  verifyPasswordResetCode(email: string, code: string): Promise<void>;
  updatePassword(password: string): Promise<void>;
}

export const AuthContext = createContext<AuthContextValue | null>(null);

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext);
  if (!value) throw new Error('useAuth must be used inside AuthProvider.');
  return value;
}
