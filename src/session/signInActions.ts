/*
 * Builds the functions for signing in and for changing passwords around one dispatch callback.
 * Calls to Supabase run under withSessionLock, so they can't overlap, and unwrapReply turns an
 * error in a reply into an exception. State events that report a success are dispatched only after
 * the request has succeeded. Signing up by email code marks the user as still needing a password,
 * and completePasswordSetup clears that mark.
 */
import { getGoogleWebClientId } from '@/src/config/publicConfig';
import { authCallbackUrl, signInOnWebPage } from './authCallback';
import { AuthCallbackError, isBackendAuthError } from './authErrors';
import type { AuthEvent } from './authState';
import { passwordLoginCredentials } from './credentials';
import { getGoogleIdToken, googleCanceledMessage } from './googleSignIn';
import { passwordSetupMetadataKey } from './passwordSetup';
import { phoneSignInTokens } from './phoneSignInTokens';
import { signInWithTokens, unwrapReply, withSessionLock } from './supabase';
import { tandryApi } from './tandryApi';
import type { AuthContextValue, SessionTokens } from './useAuth';

type SignInActions = Pick<
  AuthContextValue,
  | 'signIn'
  | 'signInWithGoogle'
  | 'applySessionTokens'
  | 'sendEmailCode'
  | 'verifyEmailCode'
  | 'completePasswordSetup'
  | 'sendPasswordResetCode'
  | 'verifyPasswordResetCode'
  | 'updatePassword'
>;

const normalizeEmail = (email: string) => email.trim().toLowerCase();

const applySessionTokens = async (tokens: SessionTokens) => {
  await withSessionLock((auth) => signInWithTokens(auth, tokens));
};

/**
 * Shared by the email sign-in and the password reset. The reset also needs the returned session,
 * to learn whose password is being changed.
 */
const verifyEmailCode = (email: string, code: string) =>
  withSessionLock((auth) =>
    unwrapReply(auth.verifyOtp({ email: normalizeEmail(email), token: code.trim(), type: 'email' })),
  );

/** Ignores the error that the user already has this password. An earlier request may have set it. */
function ignoreSamePassword(error: unknown): 'already-set' {
  // Other errors are thrown again, so the caller's request still fails.
  if (isBackendAuthError(error) && error.code === 'same_password') return 'already-set';
  throw error;
}

/** Creates the functions for signing in and for changing passwords. */
export const createSignInActions = (dispatch: (event: AuthEvent) => void): SignInActions => ({
  async signIn(identifier, password) {
    const credentials = passwordLoginCredentials(identifier, password);
    // For a phone number, the password is first exchanged for tokens through the app's own API.
    // The session lock is taken only afterwards, to apply them.
    if ('phone' in credentials) {
      await applySessionTokens(await phoneSignInTokens(tandryApi, credentials.phone, password));
    } else {
      await withSessionLock((auth) => unwrapReply(auth.signInWithPassword(credentials)));
    }
  },

  async signInWithGoogle() {
    const token = await getGoogleIdToken(getGoogleWebClientId());
    // Without an ID token, the sign-in continues on a web page below.
    if (token) {
      await withSessionLock((auth) => unwrapReply(auth.signInWithIdToken({ provider: 'google', token })));
      return;
    }
    // skipBrowserRedirect makes Supabase only return the address, so the app can open the page
    // itself. The lock is released before that, so other session tasks needn't wait for the user.
    const { url } = await withSessionLock((auth) =>
      unwrapReply(
        auth.signInWithOAuth({
          provider: 'google',
          options: {
            redirectTo: authCallbackUrl,
            skipBrowserRedirect: true,
            queryParams: { prompt: 'select_account' },
          },
        }),
      ),
    );
    const result = await signInOnWebPage(url);
    if (result.signedIn) return;
    // The page has returned to the app, but no session came with it.
    if (result.type === 'success') {
      throw new AuthCallbackError('Google không trả về phiên đăng nhập. Vui lòng thử lại.');
    }
    if (result.type === 'no-browser') {
      throw new AuthCallbackError(
        'Cần cài hoặc bật trình duyệt hỗ trợ đăng nhập (Chrome, Edge hoặc Firefox), rồi thử lại.',
      );
    }
    // Checks whether a link has already signed the user in.
    const { session } = await withSessionLock((auth) => unwrapReply(auth.getSession()));
    if (!session) throw new AuthCallbackError(googleCanceledMessage);
  },

  applySessionTokens,

  async sendEmailCode(email) {
    await withSessionLock((auth) =>
      unwrapReply(
        auth.signInWithOtp({
          email: normalizeEmail(email),
          options: {
            shouldCreateUser: true,
            emailRedirectTo: authCallbackUrl,
            data: { [passwordSetupMetadataKey]: true },
          },
        }),
      ),
    );
  },

  async verifyEmailCode(email, code) {
    // Calls the function at the top of the file, not this method. It drops the returned data.
    await verifyEmailCode(email, code);
  },

  async completePasswordSetup(password) {
    const data = { [passwordSetupMetadataKey]: false };
    await withSessionLock(async (auth) => {
      // If the password is already set, the server rejects the whole update, including the mark. A
      // second update without the password then clears it.
      const result = await unwrapReply(auth.updateUser({ password, data })).catch(ignoreSamePassword);
      if (result === 'already-set') await unwrapReply(auth.updateUser({ data }));
    });
    dispatch({ type: 'password-set' });
  },

  async sendPasswordResetCode(email) {
    // Unlike sendEmailCode, this must not create an account for an unknown address.
    await withSessionLock((auth) =>
      unwrapReply(auth.signInWithOtp({ email: normalizeEmail(email), options: { shouldCreateUser: false } })),
    );
  },

  async verifyPasswordResetCode(email, code) {
    // Dispatched before the request, because a correct code also signs the user in. The start and
    // end events enclose the moment when that session appears.
    dispatch({ type: 'reset-code-check-started' });
    try {
      const { session } = await verifyEmailCode(email, code);
      if (session) dispatch({ type: 'reset-code-accepted', owner: session.user.id });
    } finally {
      // Also runs if the code is wrong. The error still reaches the caller.
      dispatch({ type: 'reset-code-check-ended' });
    }
  },

  async updatePassword(password) {
    await withSessionLock((auth) => unwrapReply(auth.updateUser({ password })).catch(ignoreSamePassword));
    dispatch({ type: 'password-changed' });
  },
});
