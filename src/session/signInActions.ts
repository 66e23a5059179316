import { googleWebClientId } from '@/src/config/publicConfig';
import { callbackLink, openCallbackSignInPage } from './authCallback';
import { AuthCallbackError, isBackendAuthError } from './authErrors';
import type { AuthEvent } from './authState';
import { passwordLoginCredentials } from './credentials';
import { googleCancelledMessage, googleIdToken } from './googleSignIn';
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

const plain = (email: string) => email.trim().toLowerCase();

const applySessionTokens = async (tokens: SessionTokens) => {
  await withSessionLock((auth) => signInWithTokens(auth, tokens));
};

const verifyCode = (email: string, code: string) =>
  withSessionLock((auth) =>
    unwrapReply(auth.verifyOtp({ email: plain(email), token: code.trim(), type: 'email' })),
  );

/** Whoever has to set a password has this one already from an attempt whose answer was lost, or knew it after all. */
function unlessSet(error: unknown): 'already' {
  if (isBackendAuthError(error) && error.code === 'same_password') return 'already';
  throw error;
}

/** The new session itself arrives through the backend's session events. */
export const createSignInActions = (happened: (happening: AuthEvent) => void): SignInActions => ({
  async signIn(identifier, password) {
    const credentials = passwordLoginCredentials(identifier, password);
    if ('phone' in credentials) {
      await applySessionTokens(await phoneSignInTokens(tandryApi, credentials.phone, password));
    } else {
      await withSessionLock((auth) => unwrapReply(auth.signInWithPassword(credentials)));
    }
  },

  async signInWithGoogle() {
    const token = await googleIdToken(googleWebClientId());
    if (token) {
      await withSessionLock((auth) => unwrapReply(auth.signInWithIdToken({ provider: 'google', token })));
      return;
    }
    const { url } = await withSessionLock((auth) =>
      unwrapReply(
        auth.signInWithOAuth({
          provider: 'google',
          options: {
            redirectTo: callbackLink,
            skipBrowserRedirect: true,
            queryParams: { prompt: 'select_account' },
          },
        }),
      ),
    );
    const page = await openCallbackSignInPage(url);
    if (page.signedIn) return;
    if (page.type === 'success') {
      throw new AuthCallbackError('Google không trả về phiên đăng nhập. Vui lòng thử lại.');
    }
    if (page.type === 'no-browser') {
      throw new AuthCallbackError(
        'Cần cài hoặc bật trình duyệt hỗ trợ đăng nhập (Chrome, Edge hoặc Firefox), rồi thử lại.',
      );
    }
    // The reply may have come as a link to the app instead, and closed the page.
    const { session } = await withSessionLock((auth) => unwrapReply(auth.getSession()));
    if (!session) throw new AuthCallbackError(googleCancelledMessage);
  },

  applySessionTokens,

  async sendEmailCode(email) {
    await withSessionLock((auth) =>
      unwrapReply(
        auth.signInWithOtp({
          email: plain(email),
          options: {
            shouldCreateUser: true,
            emailRedirectTo: callbackLink,
            data: { [passwordSetupMetadataKey]: true },
          },
        }),
      ),
    );
  },

  async verifyEmailCode(email, code) {
    await verifyCode(email, code);
  },

  async completePasswordSetup(password) {
    const data = { [passwordSetupMetadataKey]: false };
    await withSessionLock(async (auth) => {
      const isSet = await unwrapReply(auth.updateUser({ password, data })).catch(unlessSet);
      if (isSet === 'already') await unwrapReply(auth.updateUser({ data }));
    });
    happened({ type: 'set-password' });
  },

  async sendPasswordResetCode(email) {
    await withSessionLock((auth) =>
      unwrapReply(auth.signInWithOtp({ email: plain(email), options: { shouldCreateUser: false } })),
    );
  },

  async verifyPasswordResetCode(email, code) {
    happened({ type: 'began-proving-reset' });
    try {
      const { session } = await verifyCode(email, code);
      if (session) happened({ type: 'proved-reset', owner: session.user.id });
    } finally {
      happened({ type: 'ended-proving-reset' });
    }
  },

  async updatePassword(password) {
    await withSessionLock((auth) => unwrapReply(auth.updateUser({ password })).catch(unlessSet));
    happened({ type: 'replaced-password' });
  },
});
