import { createContext, useContext } from 'react';

/** The hosted backend's session. A token refresh changes it in place: read `access_token` when you need it. */
export interface AuthSession {
  access_token: string;
  refresh_token: string;
  token_type: string;
  /** In seconds since 1970, by this phone's clock. */
  expires_at?: number;
  /** How many seconds the token lasted when it came. */
  expires_in?: number;
  user: {
    /** The owner of all signed-in data. */
    id: string;
    email?: string;
    user_metadata: Record<string, unknown>;
  };
}

export type SessionTokens = Pick<AuthSession, 'access_token' | 'refresh_token'>;

export interface AuthContextValue {
  /** This build names a backend, so that signing in is possible at all. */
  configured: boolean;
  /** Nobody knows yet who is there. */
  loading: boolean;
  /** The person came through a password-recovery link and has yet to choose a new password. */
  recovery: boolean;
  session: AuthSession | null;
  /** The app is used "on this device", without an account. */
  localMode: boolean;
  passwordSetupRequired: boolean;
  passwordResetRequired: boolean;

  /** The server said that the account has no password yet. */
  markPasswordSetupRequired(): void;
  enterLocalMode(): Promise<void>;
  leaveLocalMode(): Promise<void>;
  signOut(): Promise<void>;

  /** `identifier` is an e-mail address or a phone number, as typed. */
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
