import { getGoogleSignInModule } from '@/src/platform/googleSignInModule';
import { AuthCallbackError } from './authErrors';

export const googleCanceledMessage = 'Đăng nhập Google đã bị hủy hoặc không hoàn tất.';

export type GoogleOutcome = 'token' | 'cancelled' | 'fallback' | 'rethrow';

/** Converts the result of the native Google sign-in. "fallback" means that the user must sign in in the browser. */
export function nativeGoogleOutcome(value: unknown): GoogleOutcome {
  if (typeof value !== 'object' || value === null) return 'rethrow';
  const { type, code, data } = value as {
    type?: unknown;
    code?: unknown;
    data?: { idToken?: unknown } | null;
  };
  if (type === 'cancelled' || ['SIGN_IN_CANCELLED', '12501'].includes(String(code))) return 'cancelled';
  const unavailableErrorCodes = [
    'NATIVE_MODULE_UNAVAILABLE',
    'PLAY_SERVICES_NOT_AVAILABLE',
    'DEVELOPER_ERROR',
    '10',
  ];
  if (unavailableErrorCodes.includes(String(code))) return 'fallback';
  if (type !== 'success') return 'rethrow';
  return typeof data?.idToken === 'string' && data.idToken.trim() ? 'token' : 'fallback';
}

/** Signs in with Google's own dialog. Returns null if the user must sign in in the browser instead. */
export async function getGoogleIdToken(webClientId: string): Promise<string | null> {
  const googleModule = getGoogleSignInModule();
  if (!googleModule || !webClientId) return null;
  let signInResult: unknown;
  try {
    await googleModule.configure({ webClientId });
    await googleModule.hasPlayServices();
    // Signs out first, so that Google asks the user which account to use.
    await googleModule.signOut();
    signInResult = await googleModule.signIn();
  } catch (error) {
    signInResult = error;
    if (nativeGoogleOutcome(error) === 'rethrow') throw error;
  }
  const signInOutcome = nativeGoogleOutcome(signInResult);
  if (signInOutcome === 'cancelled') throw new AuthCallbackError(googleCanceledMessage);
  return signInOutcome === 'token' ? (signInResult as { data: { idToken: string } }).data.idToken : null;
}

export async function signOutOfGoogle() {
  await getGoogleSignInModule()
    ?.signOut()
    .catch(() => {});
}
