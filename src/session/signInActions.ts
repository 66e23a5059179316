import { googleWebClientId } from '@/src/config/publicConfig';
import { AuthCallbackError, isBackendAuthError } from './authErrors';
import type { AuthHappening } from './authState';
import { askSignInPage, callbackLink } from './callbackLink';
import { passwordLoginCredentials } from './credentials';
import { googleCancelledMessage, googleIdToken } from './googleSignIn';
import { passwordSetupMetadataKey } from './passwordMarks';
import { phoneSignInTokens } from './phoneLogin';
import { answered, changeSession, signInWithTokens } from './supabase';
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
  await changeSession((auth) => signInWithTokens(auth, tokens));
};

const verifyCode = (email: string, code: string) =>
  changeSession((auth) =>
    answered(auth.verifyOtp({ email: plain(email), token: code.trim(), type: 'email' })),
  );

/** Whoever has to set a password has this one already from an attempt whose answer was lost, or knew it after all. */
function unlessSet(error: unknown): 'already' {
  if (isBackendAuthError(error) && error.code === 'same_password') return 'already';
  throw error;
}

/** The new session itself arrives through the backend's session events. */
export const createSignInActions = (happened: (happening: AuthHappening) => void): SignInActions => ({
  async signIn(identifier, password) {
    const credentials = passwordLoginCredentials(identifier, password);
    if ('phone' in credentials) {
      await applySessionTokens(await phoneSignInTokens(tandryApi, credentials.phone, password));
    } else {
      await changeSession((auth) => answered(auth.signInWithPassword(credentials)));
    }
  },

  async signInWithGoogle() {
    const token = await googleIdToken(googleWebClientId());
    if (token) {
      await changeSession((auth) => answered(auth.signInWithIdToken({ provider: 'google', token })));
      return;
    }
    const { url } = await changeSession((auth) =>
      answered(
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
    const page = await askSignInPage(url);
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
    const { session } = await changeSession((auth) => answered(auth.getSession()));
    if (!session) throw new AuthCallbackError(googleCancelledMessage);
  },

  applySessionTokens,

  async sendEmailCode(email) {
    await changeSession((auth) =>
      answered(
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
    await changeSession(async (auth) => {
      const isSet = await answered(auth.updateUser({ password, data })).catch(unlessSet);
      if (isSet === 'already') await answered(auth.updateUser({ data }));
    });
    happened({ type: 'set-password' });
  },

  async sendPasswordResetCode(email) {
    await changeSession((auth) =>
      answered(auth.signInWithOtp({ email: plain(email), options: { shouldCreateUser: false } })),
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
    await changeSession((auth) => answered(auth.updateUser({ password })).catch(unlessSet));
    happened({ type: 'replaced-password' });
  },
});
