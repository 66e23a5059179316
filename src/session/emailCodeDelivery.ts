import { useSyncExternalStore } from 'react';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { getErrorStatus } from './authMessages';
import { isOtpExpired } from './otpState';
import type { VerificationPurpose } from './phoneFlows';
import { timed } from './timingLog';

export interface EmailCodeSnapshot {
  status: 'idle' | 'sending' | 'sent' | 'failed';
  email: string | null;
  error: unknown;
  /** The time when the last valid code was sent, or null if no code is valid. */
  sentAt: number | null;
}

export type EmailCodeDelivery = ReturnType<typeof createEmailCodeDelivery>;

const idleSnapshot: EmailCodeSnapshot = { status: 'idle', email: null, error: null, sentAt: null };

/** Sends codes by email in the background. */
export function createEmailCodeDelivery(now: () => number = Date.now) {
  const { snapshot, subscribe, publish } = createSnapshotStore(idleSnapshot);
  /** The number of the latest request. Replies to earlier requests are ignored. */
  let latestRequestId = 0;
  /** The time when the last code was sent to each email address. */
  const sentAtByEmail = new Map<string, number>();
  let latestCodeDelivery = Promise.resolve();

  async function deliverCode(
    email: string,
    earlierSentAt: number | null,
    send: (email: string) => Promise<unknown>,
  ) {
    const requestId = latestRequestId;
    let newSnapshot: EmailCodeSnapshot;
    try {
      await timed('email-send', () => send(email));
      const sentAt = now();
      sentAtByEmail.set(email, sentAt);
      newSnapshot = { status: 'sent', email, error: null, sentAt };
    } catch (error) {
      // Status 429 means that a code was already sent a short time ago. That code is still valid.
      const hasValidCode = earlierSentAt !== null || getErrorStatus(error) === 429;
      newSnapshot = { status: hasValidCode ? 'sent' : 'failed', email, error, sentAt: earlierSentAt };
    }
    if (requestId === latestRequestId) publish(newSnapshot);
  }

  /** Returns the time when the last code was sent to this address, or null if no code is valid. */
  function getSentTimeOfValidCode(email: string): number | null {
    const sentAt = sentAtByEmail.get(email) ?? null;
    return isOtpExpired(sentAt, now()) ? null : sentAt;
  }

  return {
    snapshot,
    subscribe,
    getSentTimeOfValidCode,

    /** Sends a code. Returns false if a code is already being sent to this address. */
    start(email: string, send: (email: string) => Promise<unknown>): boolean {
      const currentSnapshot = snapshot();
      if (currentSnapshot.status === 'sending' && currentSnapshot.email === email) return false;
      const earlierSentAt = getSentTimeOfValidCode(email);
      latestRequestId += 1;
      publish({ status: 'sending', email, error: null, sentAt: earlierSentAt });
      latestCodeDelivery = deliverCode(email, earlierSentAt, send);
      return true;
    },

    /** Waits until the latest code was sent or could not be sent. */
    delivered: () => latestCodeDelivery,

    /** Must be called after the user has entered the correct code, because each code is valid only once. */
    markUsed() {
      latestRequestId += 1;
      sentAtByEmail.clear();
      publish(idleSnapshot);
    },

    /** Resets everything except the times when codes were sent. */
    reset() {
      latestRequestId += 1;
      if (snapshot().status !== 'sent') publish(idleSnapshot);
    },
  };
}

export const emailCodeDelivery = createEmailCodeDelivery();
export const emailResetDelivery = createEmailCodeDelivery();

export const emailDelivery = (purpose: VerificationPurpose) =>
  purpose === 'reset' ? emailResetDelivery : emailCodeDelivery;

export function useEmailCodeDelivery(purpose: VerificationPurpose = 'signup') {
  const { subscribe, snapshot } = emailDelivery(purpose);
  return useSyncExternalStore(subscribe, snapshot, snapshot);
}

export function emailCodeStateFor(
  snapshot: EmailCodeSnapshot,
  email: string,
): 'ready' | 'sending' | 'failed' {
  const { status } = snapshot;
  return snapshot.email === email && (status === 'sending' || status === 'failed') ? status : 'ready';
}

export const emailCodeErrorFor = (snapshot: EmailCodeSnapshot, email: string) =>
  snapshot.email === email ? snapshot.error : null;

export const emailCodeSentAtFor = (snapshot: EmailCodeSnapshot, email: string) =>
  snapshot.email === email ? snapshot.sentAt : null;

/** Cancels a sign-up before the user has set a password. This also works offline. */
export async function cancelPendingEmailSignup({
  accessToken,
  cancel,
  signOut,
}: {
  accessToken: string | null;
  cancel: ((accessToken: string) => Promise<unknown>) | null;
  signOut(): Promise<void>;
}) {
  if (accessToken && cancel) await cancel(accessToken).catch(() => {});
  await signOut();
}
