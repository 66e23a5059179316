import { useEffect, useSyncExternalStore } from 'react';
import { getPhoneProofDriver } from '@/src/platform/phoneAuth';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import type { TandryApiClient } from './apiClient';
import { tandryApi } from './tandryApi';
import { perfLog, perfStart } from './timingLog';

/** The channels through which the server lets people prove who they are. */
export interface SignupVerification {
  email: boolean;
  sms: boolean;
}

export type SignupMethod = 'email' | 'phone';

export const emailOnlyVerification: SignupVerification = { email: true, sms: false };
export const signupChannelsCacheMs = 300_000;

function readVerification(value: unknown): SignupVerification {
  const { email, sms } = (value ?? {}) as Partial<Record<keyof SignupVerification, unknown>>;
  const verification = { email: email === true, sms: sms === true };
  return verification.email || verification.sms ? verification : emailOnlyVerification;
}

export const parseSignupVerification = (reply: unknown) =>
  readVerification((reply as { verification?: unknown } | null)?.verification);

export function availableSignupMethods(
  { email, sms }: SignupVerification,
  phonesCanBeProven: boolean,
): SignupMethod[] {
  const methods: SignupMethod[] = [];
  if (email) methods.push('email');
  if (sms && phonesCanBeProven) methods.push('phone');
  return methods.length ? methods : ['email'];
}

export const shownSignupMethod = (preferred: SignupMethod, methods: SignupMethod[]): SignupMethod =>
  methods.includes(preferred) ? preferred : (methods[0] ?? 'email');

type ChannelsApi = Pick<TandryApiClient, 'authChannels'> | null;

/** Asks the server which channels are open, and shows the answer of last time until it comes. */
export function createSignupVerificationLoader({
  now = Date.now,
  freshMs = signupChannelsCacheMs,
  store,
}: {
  now?: () => number;
  freshMs?: number;
  store?: { read(): Promise<string | null>; write(text: string): Promise<void> };
} = {}) {
  /** Null while nothing can be shown yet. */
  const shown = createSnapshotStore<SignupVerification | null>(null);
  let known: SignupVerification | null = null;
  let answeredAt = Number.NEGATIVE_INFINITY;
  let asking: Promise<SignupVerification> | null = null;
  let reading: Promise<void> | null = null;

  const learn = (verification: SignupVerification) => {
    known = verification;
    shown.publish(verification);
  };
  /** Email only, as long as nothing better is known. */
  const giveUp = () => {
    if (!shown.snapshot()) shown.publish(emailOnlyVerification);
    return shown.snapshot()!;
  };

  const readStored = () => {
    reading ??= (async () => {
      try {
        const text = await store?.read();
        if (text && !known) learn(readVerification(JSON.parse(text)));
      } catch {
        // The server's answer replaces it anyway.
      }
    })();
    return reading;
  };

  const isFresh = () => now() - answeredAt < freshMs;

  const ask = (api: NonNullable<ChannelsApi>) => {
    asking ??= (async () => {
      const start = perfStart();
      try {
        const verification = parseSignupVerification(await api.authChannels());
        perfLog('channels-load', start);
        answeredAt = now();
        learn(verification);
        store?.write(JSON.stringify(verification)).catch(() => {});
        return verification;
      } catch {
        perfLog('channels-load-failed', start);
        return giveUp();
      } finally {
        asking = null;
      }
    })();
    return asking;
  };

  return {
    peek: shown.snapshot,
    subscribe: shown.subscribe,

    async load(api: ChannelsApi): Promise<SignupVerification> {
      await readStored();
      if (known && isFresh()) return known;
      if (!api) return giveUp();
      const answer = ask(api);
      return known ?? answer;
    },

    prefetch(api: ChannelsApi) {
      readStored();
      if (api && !isFresh()) ask(api);
    },
  };
}

const STORED_CHANNELS_KEY = 'tandry_signup_channels_v1';

const signupVerification = createSignupVerificationLoader({
  store: {
    read: () => getSecret(STORED_CHANNELS_KEY),
    write: (text) => setSecret(STORED_CHANNELS_KEY, text),
  },
});

/** Has the answer ready before a screen asks for it. */
export const prefetchSignupMethods = () => signupVerification.prefetch(tandryApi);

export function useSignupMethods(): { methods: SignupMethod[]; loading: boolean } {
  const { peek, subscribe } = signupVerification;
  const answer = useSyncExternalStore(subscribe, peek, peek);
  useEffect(() => {
    signupVerification.load(tandryApi);
  }, []);
  return {
    methods: availableSignupMethods(
      answer ?? emailOnlyVerification,
      answer !== null && getPhoneProofDriver() !== null,
    ),
    loading: answer === null,
  };
}
