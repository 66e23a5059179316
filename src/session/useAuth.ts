import { createContext, useContext } from 'react';

/** The signed-in user and the tokens. Read `access_token` again for each request, because renewals replace it. */
export interface AuthSession {
  access_token: string;
  refresh_token: string;
  token_type: string;
  /** The expiry time of the access token in seconds since 1970, by the device's clock. */
  expires_at?: number;
  /** Lifetime of the access token in seconds, counted from its creation. */
  expires_in?: number;
  user: {
    /** The user's id. The data on the device is stored under this id. */
    id: string;
    email?: string;
    user_metadata: Record<string, unknown>;
  };
}

export type SessionTokens = Pick<AuthSession, 'access_token' | 'refresh_token'>;

export interface AuthContextValue {
  /** False if this build has no backend. Users then can't sign in. */
  configured: boolean;
  /** True until the stored session and the device-only setting are loaded. */
  loading: boolean;
  /** True if the user has opened a password-recovery link, but has not chosen a new password yet. */
  recovery: boolean;
  session: AuthSession | null;
  /** True if the user uses the app without an account (device-only mode). */
  localMode: boolean;
  passwordSetupRequired: boolean;
  passwordResetRequired: boolean;

  /** Call this when the server reports that the account has no password yet. */
  markPasswordSetupRequired(): void;
  enterLocalMode(): Promise<void>;
  leaveLocalMode(): Promise<void>;
  signOut(): Promise<void>;

  /** `identifier` is an email address or a phone number, as entered by the user. */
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
