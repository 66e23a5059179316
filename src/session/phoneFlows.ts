import { useSyncExternalStore } from 'react';
import { getPhoneAuthDriver, type PhoneAuthDriver } from '@/src/platform/phoneAuth';
import type { TandryApiClient } from './apiClient';
import { getErrorStatus } from './authMessages';
import { phoneSignInTokens } from './phoneSignInTokens';
import {
  createPhoneVerificationSession,
  PhoneSignupStepError,
  type PhoneVerificationSession,
} from './phoneVerification';
import { getBackendAuth, signInWithTokens } from './supabase';
import { tandryApi } from './tandryApi';
import { timed } from './timingLog';
import type { SessionTokens } from './useAuth';

/** The reason for the verification: the user creates an account or resets the password. */
export type VerificationPurpose = 'signup' | 'reset';

interface PhoneFlowOptions {
  driver: () => PhoneAuthDriver | null;
  api: () => TandryApiClient | null;
  now?: () => number;
}

/** Tries to sign in after an error, because the server may have set the password before the error. */
async function trySignInAfterError(
  apiClient: TandryApiClient,
  phone: string,
  password: string,
  error: unknown,
): Promise<SessionTokens> {
  if (getErrorStatus(error) === 0) throw error;
  return phoneSignInTokens(apiClient, phone, password).catch(() => {
    throw error;
  });
}

/** Verifies a phone number, creates an account for it and signs the user in. */
export const createPhoneSignupSession = ({
  api,
  setSession,
  ...options
}: PhoneFlowOptions & { setSession(tokens: SessionTokens): Promise<unknown> }) =>
  createPhoneVerificationSession({
    ...options,
    api() {
      const apiClient = api();
      return (
        apiClient && {
          start: (phone) => apiClient.phoneSignupStart(phone),
          async finish(phone, idToken, password) {
            const reply = await timed('complete-api', () =>
              apiClient
                .phoneSignupComplete(phone, idToken, password)
                .catch((error) => trySignInAfterError(apiClient, phone, password, error)),
            );
            const { access_token, refresh_token } = reply ?? {};
            if (typeof access_token !== 'string' || typeof refresh_token !== 'string') {
              throw new PhoneSignupStepError('invalid-session');
            }
            await timed('complete-set-session', () => setSession({ access_token, refresh_token }));
          },
        }
      );
    },
  });

/** Verifies a phone number and sets a new password for its account. */
export const createPhoneResetSession = ({ api, ...options }: PhoneFlowOptions) =>
  createPhoneVerificationSession({
    ...options,
    api() {
      const apiClient = api();
      return (
        apiClient && {
          start: (phone) => apiClient.phoneResetStart(phone),
          async finish(phone, idToken, password) {
            await timed('complete-api', () =>
              apiClient
                .phoneReset(phone, idToken, password)
                .catch((error) => trySignInAfterError(apiClient, phone, password, error)),
            );
          },
        }
      );
    },
  });

export const phoneSignup = createPhoneSignupSession({
  driver: getPhoneAuthDriver,
  api: () => tandryApi,
  setSession: async (tokens) => signInWithTokens(await getBackendAuth(), tokens),
});

export const phoneReset = createPhoneResetSession({ driver: getPhoneAuthDriver, api: () => tandryApi });

/** Returns the phone verification for a sign-up or for a password reset. */
export const phoneFlow = (purpose: VerificationPurpose): PhoneVerificationSession =>
  purpose === 'reset' ? phoneReset : phoneSignup;

export function usePhoneFlow(purpose: VerificationPurpose) {
  const { subscribe, snapshot } = phoneFlow(purpose);
  return useSyncExternalStore(subscribe, snapshot, snapshot);
}
