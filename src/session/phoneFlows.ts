import { useSyncExternalStore } from 'react';
import { getPhoneProofDriver, type PhoneProofDriver } from '@/src/platform/phoneAuth';
import type { TandryApiClient } from './apiClient';
import { errorStatus } from './authMessages';
import { phoneSignInTokens } from './phoneSignInTokens';
import {
  createPhoneVerificationSession,
  PhoneSignupStepError,
  type PhoneVerificationSession,
} from './phoneVerification';
import { backendAuth, signInWithTokens } from './supabase';
import { tandryApi } from './tandryApi';
import { timed } from './timingLog';
import type { SessionTokens } from './useAuth';

/** Why a number or an address is being proven. */
export type VerificationPurpose = 'signup' | 'reset';

interface FlowOptions {
  driver: () => PhoneProofDriver | null;
  api: () => TandryApiClient | null;
  now?: () => number;
}

/**
 * An attempt whose answer was lost may have done all that a later one is refused for: then what was typed signs in. If it
 * doesn't, the refusal counts.
 */
async function signInInstead(
  server: TandryApiClient,
  phone: string,
  password: string,
  refusal: unknown,
): Promise<SessionTokens> {
  if (errorStatus(refusal) === 0) throw refusal;
  return phoneSignInTokens(server, phone, password).catch(() => {
    throw refusal;
  });
}

/** Makes an account for the number, and signs the person in. */
export const createPhoneSignupSession = ({
  api,
  setSession,
  ...options
}: FlowOptions & { setSession(tokens: SessionTokens): Promise<unknown> }) =>
  createPhoneVerificationSession({
    ...options,
    api() {
      const server = api();
      return (
        server && {
          start: (phone) => server.phoneSignupStart(phone),
          async finish(phone, proof, password) {
            const reply = await timed('complete-api', () =>
              server
                .phoneSignupComplete(phone, proof, password)
                .catch((refusal) => signInInstead(server, phone, password, refusal)),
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

/** Sets a new password for the number's account. */
export const createPhoneResetSession = ({ api, ...options }: FlowOptions) =>
  createPhoneVerificationSession({
    ...options,
    api() {
      const server = api();
      return (
        server && {
          start: (phone) => server.phoneResetStart(phone),
          async finish(phone, proof, password) {
            await timed('complete-api', () =>
              server
                .phoneReset(phone, proof, password)
                .catch((refusal) => signInInstead(server, phone, password, refusal)),
            );
          },
        }
      );
    },
  });

export const phoneSignup = createPhoneSignupSession({
  driver: getPhoneProofDriver,
  api: () => tandryApi,
  setSession: async (tokens) => signInWithTokens(await backendAuth(), tokens),
});

export const phoneReset = createPhoneResetSession({ driver: getPhoneProofDriver, api: () => tandryApi });

/** The flow lives outside the screens: it goes on while the person moves from the number to the code to the password. */
export const phoneFlow = (purpose: VerificationPurpose): PhoneVerificationSession =>
  purpose === 'reset' ? phoneReset : phoneSignup;

export function usePhoneFlow(purpose: VerificationPurpose) {
  const { subscribe, snapshot } = phoneFlow(purpose);
  return useSyncExternalStore(subscribe, snapshot, snapshot);
}
