import type { ReactNode } from 'react';
import { AuthContext, type AuthContextValue, type AuthSession } from '@/src/session/useAuth';

export const lanId = '0f8fad5b-d9cb-469f-a165-70867728950e';
export const minhId = '7c9e6679-7425-40de-944b-e07fc1f90ae7';

export const createSession = (user: string, access_token = `token of ${user}`): AuthSession => ({
  access_token,
  refresh_token: 'refresh',
  token_type: 'bearer',
  user: { id: user, user_metadata: {} },
});

/** Simulates a signed-in or signed-out user for a component. By default, no user is signed in. */
export function WithAuth({ children, ...auth }: Partial<AuthContextValue> & { children: ReactNode }) {
  const signedOutState = { session: null, localMode: false, loading: false, signOut: async () => {} };
  return <AuthContext value={{ ...signedOutState, ...auth } as AuthContextValue}>{children}</AuthContext>;
}
