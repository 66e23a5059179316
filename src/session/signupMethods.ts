/*
 * Finds out whether new users can sign up by email, by phone or both, and passes this on to React.
 * The loader first uses the answer stored on the device, then asks the server, whose reply
 * replaces it in memory and on the device. The prefetch and the hook share one loader, so methods
 * fetched in advance are ready when a screen needs them. As long as nothing is known, email is the
 * only method.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { getPhoneAuthDriver } from '@/src/platform/phoneAuth';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import type { TandryApiClient } from './apiClient';
import { tandryApi } from './tandryApi';
import { perfLog, perfStart } from './timingLog';

/** Whether new users can sign up by email and by phone. */
export interface SignupVerification {
  email: boolean;
  sms: boolean;
}

export type SignupMethod = 'email' | 'phone';

export const emailOnlyVerification: SignupVerification = { email: true, sms: false };
export const signupChannelsCacheMs = 300_000;

/**
 * Takes a value of any shape, from the server or the device. For example, { email: 'true', sms:
 * true } gives phone only, and a value with neither method on gives email only.
 */
function parseVerification(value: unknown): SignupVerification {
  const { email, sms } = (value ?? {}) as Partial<Record<keyof SignupVerification, unknown>>;
  const verification = { email: email === true, sms: sms === true };
  return verification.email || verification.sms ? verification : emailOnlyVerification;
}

/**
 * A null reply or a text such as '<html>' has no verification field and so also gives email only.
 */
export const parseSignupVerification = (reply: unknown) =>
  parseVerification((reply as { verification?: unknown } | null)?.verification);

export function availableSignupMethods(
  { email, sms }: SignupVerification,
  canVerifyPhones: boolean,
): SignupMethod[] {
  const methods: SignupMethod[] = [];
  if (email) methods.push('email');
  // Needs both the server and the device. With only sms on and a device that can't verify phones,
  // the list stays empty and email is returned.
  if (sms && canVerifyPhones) methods.push('phone');
  return methods.length ? methods : ['email'];
}

export const shownSignupMethod = (preferred: SignupMethod, methods: SignupMethod[]): SignupMethod =>
  methods.includes(preferred) ? preferred : (methods[0] ?? 'email');

type ChannelsApi = Pick<TandryApiClient, 'authChannels'> | null;

/** Loads the available sign-up methods from the server. */
export function createSignupVerificationLoader({
  now = Date.now,
  cacheMs = signupChannelsCacheMs,
  store,
}: {
  now?: () => number;
  cacheMs?: number;
  store?: { read(): Promise<string | null>; write(text: string): Promise<void> };
} = {}) {
  /** The available sign-up methods, or null until they are loaded. */
  const verificationStore = createSnapshotStore<SignupVerification | null>(null);
  // Holds only answers from the device or the server. The fallback to email goes into
  // verificationStore alone, so it is never mistaken for a real answer.
  let latestVerification: SignupVerification | null = null;
  // Makes the first check fail at any clock time. Reading the stored answer doesn't change it, so
  // the server is still asked after a start.
  let lastReplyAt = Number.NEGATIVE_INFINITY;
  let pendingRequest: Promise<SignupVerification> | null = null;
  // Never reset, so each loader reads the device only once.
  let pendingStorageRead: Promise<void> | null = null;

  const setVerification = (verification: SignupVerification) => {
    latestVerification = verification;
    verificationStore.publish(verification);
  };
  /** If the sign-up methods are unknown, users can sign up only by email. */
  const fallBackToEmail = () => {
    // Keeps methods that are already published, so a failed request can't take them away.
    if (!verificationStore.snapshot()) verificationStore.publish(emailOnlyVerification);
    return verificationStore.snapshot()!;
  };

  const readStoredVerification = () => {
    pendingStorageRead ??= (async () => {
      try {
        const storedText = await store?.read();
        // The server may reply before the device has been read. Its answer is newer and must not
        // be overwritten.
        if (storedText && !latestVerification) setVerification(parseVerification(JSON.parse(storedText)));
      } catch {
        // Errors are ignored here, because the sign-up methods are also loaded from the server.
      }
    })();
    return pendingStorageRead;
  };

  const isLastReplyRecent = () => now() - lastReplyAt < cacheMs;

  const requestSignupMethods = (api: NonNullable<ChannelsApi>) => {
    // Callers share a running request. A failure gives the fallback instead of an error, so load
    // and prefetch can leave the promise unawaited.
    pendingRequest ??= (async () => {
      const startTime = perfStart();
      try {
        const verification = parseSignupVerification(await api.authChannels());
        perfLog('channels-load', startTime);
        // Set only after a successful reply, so the next load after a failure tries again.
        lastReplyAt = now();
        setVerification(verification);
        // Not awaited, because the reply can already be used. If writing fails, only the stored
        // copy is out of date.
        store?.write(JSON.stringify(verification)).catch(() => {});
        return verification;
      } catch {
        perfLog('channels-load-failed', startTime);
        return fallBackToEmail();
      } finally {
        pendingRequest = null;
      }
    })();
    return pendingRequest;
  };

  return {
    peek: verificationStore.snapshot,
    subscribe: verificationStore.subscribe,

    async load(api: ChannelsApi): Promise<SignupVerification> {
      // Must come first, so that stored methods can be returned without waiting for the server.
      await readStoredVerification();
      if (latestVerification && isLastReplyRecent()) return latestVerification;
      if (!api) return fallBackToEmail();
      const request = requestSignupMethods(api);
      // Known methods are returned at once, even if they are older than five minutes. The reply
      // reaches subscribers later. Only a load without known methods waits for the server.
      return latestVerification ?? request;
    },

    prefetch(api: ChannelsApi) {
      readStoredVerification();
      if (api && !isLastReplyRecent()) requestSignupMethods(api);
    },
  };
}

const SIGNUP_METHODS_STORAGE_KEY = 'tandry_signup_channels_v1';

const signupVerificationLoader = createSignupVerificationLoader({
  store: {
    read: () => getSecret(SIGNUP_METHODS_STORAGE_KEY),
    write: (text) => setSecret(SIGNUP_METHODS_STORAGE_KEY, text),
  },
});

/** Loads the sign-up methods in advance. */
export const prefetchSignupMethods = () => signupVerificationLoader.prefetch(tandryApi);

export function useSignupMethods(): { methods: SignupMethod[]; loading: boolean } {
  const { peek, subscribe } = signupVerificationLoader;
  const verification = useSyncExternalStore(subscribe, peek, peek);
  useEffect(() => {
    // The result isn't used here, because it arrives through the subscription above.
    signupVerificationLoader.load(tandryApi);
  }, []);
  return {
    methods: availableSignupMethods(
      verification ?? emailOnlyVerification,
      verification !== null && getPhoneAuthDriver() !== null,
    ),
    loading: verification === null,
  };
}
