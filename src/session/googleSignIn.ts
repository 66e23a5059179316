import { googleSignInModule } from '@/src/platform/googleSignInModule';
import { AuthCallbackError } from './authErrors';

export const googleCancelledMessage = 'Đăng nhập Google đã bị hủy hoặc không hoàn tất.';

export type GoogleOutcome = 'token' | 'cancelled' | 'fallback' | 'rethrow';

/** What a result or a failure of Google's sign-in means: go on, stop, or try the browser. */
export function nativeGoogleOutcome(value: unknown): GoogleOutcome {
  if (typeof value !== 'object' || value === null) return 'rethrow';
  const { type, code, data } = value as {
    type?: unknown;
    code?: unknown;
    data?: { idToken?: unknown } | null;
  };
  if (type === 'cancelled' || ['SIGN_IN_CANCELLED', '12501'].includes(String(code))) return 'cancelled';
  const noUseHere = ['NATIVE_MODULE_UNAVAILABLE', 'PLAY_SERVICES_NOT_AVAILABLE', 'DEVELOPER_ERROR', '10'];
  if (noUseHere.includes(String(code))) return 'fallback';
  if (type !== 'success') return 'rethrow';
  return typeof data?.idToken === 'string' && data.idToken.trim() ? 'token' : 'fallback';
}

/** The proof of a Google account from the phone itself; null where the browser has to ask. */
export async function googleIdToken(webClientId: string): Promise<string | null> {
  const google = googleSignInModule();
  if (!google || !webClientId) return null;
  let result: unknown;
  try {
    await google.configure({ webClientId });
    await google.hasPlayServices();
    // Signed out first, so that Google asks for the account each time.
    await google.signOut();
    result = await google.signIn();
  } catch (failure) {
    result = failure;
    if (nativeGoogleOutcome(failure) === 'rethrow') throw failure;
  }
  const outcome = nativeGoogleOutcome(result);
  if (outcome === 'cancelled') throw new AuthCallbackError(googleCancelledMessage);
  return outcome === 'token' ? (result as { data: { idToken: string } }).data.idToken : null;
}

export async function forgetGoogleAccount() {
  await googleSignInModule()
    ?.signOut()
    .catch(() => {});
}
