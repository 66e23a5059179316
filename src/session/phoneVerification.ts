import type { PhoneAuthDriver } from '@/src/platform/phoneAuth';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { getErrorStatus } from './authMessages';
import { isOtpExpired } from './otpState';
import { perfLog, perfStart, timed } from './timingLog';

/** For this time, the phone can read the code from the SMS automatically. */
export const phoneAutoVerifyTimeoutSeconds = 60;

export interface PhoneFlowSnapshot {
  step: 'idle' | 'sending' | 'code-sent' | 'send-failed' | 'verified' | 'completed';
  /** The phone number in the international format, such as "+84912345678". */
  phone: string | null;
  /** The code that the phone has read from the SMS automatically, or null. */
  autoCode: string | null;
  sendError: unknown;
  sentAt: number | null;
}

/** Requests to TanDry's server: `start` checks the phone number, and `finish` sets the password. */
export interface PhoneSessionApi {
  start(phone: string): Promise<unknown>;
  finish(phone: string, idToken: string, password: string): Promise<void>;
}

export class PhoneSignupStepError extends Error {
  constructor(readonly code: 'no-phone' | 'not-verified' | 'instant-unavailable' | 'invalid-session') {
    super(code);
  }
}

export type PhoneVerificationSession = ReturnType<typeof createPhoneVerificationSession>;

const idleSnapshot: PhoneFlowSnapshot = {
  step: 'idle',
  phone: null,
  autoCode: null,
  sendError: null,
  sentAt: null,
};

/** Verifies a phone number with an SMS code, and then sets the user's password. */
export function createPhoneVerificationSession(options: {
  driver: () => PhoneAuthDriver | null;
  api: () => PhoneSessionApi | null;
  now?: () => number;
}) {
  const { now = () => Date.now() } = options;
  const { snapshot, subscribe, publish } = createSnapshotStore(idleSnapshot);
  const updateSnapshot = (patch: Partial<PhoneFlowSnapshot>) => publish({ ...snapshot(), ...patch });

  let verificationId: string | null = null;
  let idToken: string | null = null;
  /** The number of the latest request. Replies to earlier requests are ignored. */
  let latestRequestId = 0;
  /** The last code that was sent. It may still be valid. */
  let earlierCode: { phone: string; verificationId: string; sentAt: number } | null = null;
  let latestCodeDelivery = Promise.resolve();
  let pendingCodeCheck: Promise<string> | null = null;
  let pendingCompletion: Promise<void> | null = null;

  function requireDriver() {
    const driver = options.driver();
    if (driver) return driver;
    throw Object.assign(new Error('SMS unavailable'), { code: 'auth/operation-not-allowed' });
  }

  function requireApi() {
    const api = options.api();
    if (api) return api;
    throw Object.assign(new Error('API unavailable'), { status: 0 });
  }

  function clearVerification(step: 'idle' | 'completed') {
    latestRequestId += 1;
    verificationId = null;
    idToken = null;
    pendingCodeCheck = null;
    publish({ ...idleSnapshot, step });
  }

  function rememberSentCode() {
    const { step, phone, sentAt } = snapshot();
    if (step === 'code-sent' && phone && verificationId && sentAt)
      earlierCode = { phone, verificationId, sentAt };
  }

  const markAsVerified = (token: string) => {
    idToken = token;
    updateSnapshot({ step: 'verified', autoCode: null, sendError: null });
  };

  async function startSendingCode(phone: string, isResend: boolean): Promise<boolean> {
    const api = requireApi();
    const driver = requireDriver();
    latestRequestId += 1;
    const requestId = latestRequestId;
    if (!isResend) rememberSentCode();
    // Deletes the result of an earlier verification, because it may belong to another phone number.
    const pendingCleanup = isResend ? null : driver.cleanup().catch(() => {});
    try {
      await timed('api-start', () => api.start(phone));
    } catch (error) {
      // Status 429 means that it is too early to send another code. The earlier code may still be valid.
      if (requestId !== latestRequestId || getErrorStatus(error) !== 429 || earlierCode?.phone !== phone)
        throw error;
      if (isOtpExpired(earlierCode.sentAt, now())) throw error;
      verificationId = earlierCode.verificationId;
      publish({ ...idleSnapshot, step: 'code-sent', phone, sentAt: earlierCode.sentAt, sendError: error });
      latestCodeDelivery = Promise.resolve();
      return true;
    }
    await pendingCleanup;
    if (requestId !== latestRequestId || (isResend && snapshot().step === 'verified')) return false;

    // The earlier code remains valid until the new code is sent.
    if (isResend) rememberSentCode();
    const canReuseCode =
      earlierCode?.phone === phone && (isResend || !isOtpExpired(earlierCode.sentAt, now()));
    const reusableCode = canReuseCode ? earlierCode : null;
    if (reusableCode) earlierCode = null;
    verificationId = null;
    idToken = null;
    pendingCodeCheck = null;
    publish({ ...idleSnapshot, step: 'sending', phone, sentAt: reusableCode?.sentAt ?? null });
    latestCodeDelivery = sendCode(driver, phone, isResend, reusableCode?.verificationId ?? null);
    return true;
  }

  async function sendCode(
    driver: PhoneAuthDriver,
    phone: string,
    forceResend: boolean,
    reusableVerificationId: string | null,
  ) {
    const requestId = latestRequestId;
    const isStillAtStep = (...steps: PhoneFlowSnapshot['step'][]) =>
      requestId === latestRequestId && steps.includes(snapshot().step);
    const verifyWithoutCode = async () => {
      const token = await driver.instantIdToken(phone).catch(() => null);
      if (token && isStillAtStep('sending', 'code-sent')) markAsVerified(token);
    };

    const startTime = perfStart();
    try {
      const smsResult = await requestPhoneCode(driver, phone, {
        forceResend,
        onAutoCode(code, id) {
          if (!isStillAtStep('sending', 'code-sent')) return;
          verificationId = id ?? verificationId;
          updateSnapshot({ autoCode: code });
        },
        onInstant(id) {
          if (!isStillAtStep('sending', 'code-sent')) return;
          verificationId = id ?? verificationId;
          verifyWithoutCode();
        },
      });
      perfLog(smsResult.instant ? 'firebase-instant-verified' : 'firebase-code-sent', startTime);
      if (!isStillAtStep('sending')) return;
      verificationId = smsResult.verificationId ?? verificationId;
      if (smsResult.instant) await verifyWithoutCode();
      if (!isStillAtStep('sending')) return;
      if (smsResult.instant && !verificationId) throw new PhoneSignupStepError('instant-unavailable');
      updateSnapshot({
        step: 'code-sent',
        sentAt: now(),
        autoCode: smsResult.autoCode ?? snapshot().autoCode,
      });
    } catch (error) {
      perfLog('firebase-send-failed', startTime);
      if (!isStillAtStep('sending')) return;
      verificationId = reusableVerificationId;
      updateSnapshot({
        step: reusableVerificationId ? 'code-sent' : 'send-failed',
        autoCode: null,
        sendError: error,
      });
    }
  }

  async function checkCode(code: string) {
    if (snapshot().step !== 'code-sent' || !verificationId) throw new PhoneSignupStepError('no-phone');
    const id = verificationId;
    const driver = requireDriver();
    const requestId = latestRequestId;
    const token = await timed('confirm', () => driver.signInWithCode(id, code));
    if (requestId === latestRequestId) markAsVerified(token);
    return token;
  }

  async function savePassword(password: string) {
    const { step, phone } = snapshot();
    const currentToken = idToken;
    if (step !== 'verified' || !phone || !currentToken) throw new PhoneSignupStepError('not-verified');
    const api = requireApi();
    const driver = options.driver();
    await timed('create-password-complete', async () => {
      // Gets a new ID token, because the last one may have expired.
      const newToken = await driver?.currentIdToken().catch(() => null);
      await api.finish(phone, newToken ?? currentToken, password);
    });
    clearVerification('completed');
    driver?.cleanup().catch(() => {});
  }

  return {
    snapshot,
    subscribe,

    /** Sends a code to the phone number. Returns false if another request was started meanwhile. */
    start: (phone: string) => startSendingCode(phone, false),

    /** Sends another code. Returns false if this isn't needed. */
    async resend(): Promise<boolean> {
      const { phone, step } = snapshot();
      if (!phone) throw new PhoneSignupStepError('no-phone');
      return step === 'sending' ? false : startSendingCode(phone, true);
    },

    /** Waits until the latest code was sent or could not be sent. */
    delivered: () => latestCodeDelivery,

    /** Checks the code that the user has entered. Returns a token that proves the phone number. */
    async confirm(code: string): Promise<string> {
      if (snapshot().step === 'verified' && idToken) return idToken;
      if (pendingCodeCheck) return pendingCodeCheck;
      const newCodeCheck = checkCode(code);
      pendingCodeCheck = newCodeCheck;
      try {
        return await newCodeCheck;
      } finally {
        if (pendingCodeCheck === newCodeCheck) pendingCodeCheck = null;
      }
    },

    /** Sets the password and completes the sign-up or the password reset. */
    complete(password: string): Promise<void> {
      pendingCompletion ??= savePassword(password).finally(() => {
        pendingCompletion = null;
      });
      return pendingCompletion;
    },

    reset() {
      const wasVerified = snapshot().step === 'verified';
      rememberSentCode();
      clearVerification('idle');
      if (wasVerified) {
        options
          .driver()
          ?.cleanup()
          .catch(() => {});
      }
    },
  };
}

interface SmsRequestResult {
  verificationId: string | null;
  autoCode: string | null;
  /** True if the phone number was verified without a code. */
  instant: boolean;
}

/** Requests an SMS with a code. */
export function requestPhoneCode(
  driver: Pick<PhoneAuthDriver, 'verifyPhoneNumber'>,
  phone: string,
  request: {
    forceResend: boolean;
    onAutoCode(code: string, verificationId: string | null): void;
    onInstant(verificationId: string | null): void;
  },
): Promise<SmsRequestResult> {
  return new Promise((resolve, reject) => {
    let isSettled = false;
    let isVerified = false;
    driver.verifyPhoneNumber(
      phone,
      phoneAutoVerifyTimeoutSeconds,
      request.forceResend,
      ({ state, verificationId, code, error }) => {
        const isFirstVerifiedEvent = state === 'verified' && !isVerified;
        isVerified ||= isFirstVerifiedEvent;
        if (!isSettled) {
          isSettled = true;
          if (state === 'error') reject(error ?? new Error('Phone verification failed'));
          resolve({ verificationId, autoCode: isVerified ? code : null, instant: isVerified && !code });
        } else if (isFirstVerifiedEvent) {
          if (code) request.onAutoCode(code, verificationId);
          else request.onInstant(verificationId);
        }
      },
      (error) => {
        isSettled = true;
        reject(error);
      },
    );
  });
}

export type DeliveryOutcome =
  { status: 'sent' } | { status: 'failed'; error: unknown } | { status: 'superseded' };

/** Sends a code to the phone number, and waits until it was sent or could not be sent. */
export async function startAndAwaitDelivery(
  session: Pick<PhoneVerificationSession, 'start' | 'delivered' | 'snapshot' | 'reset'>,
  phone: string,
): Promise<DeliveryOutcome> {
  if (!(await session.start(phone))) return { status: 'superseded' };
  await session.delivered();
  const { step, phone: currentPhone, sendError } = session.snapshot();
  if (currentPhone !== phone) return { status: 'superseded' };
  if (step === 'code-sent' || step === 'verified') return { status: 'sent' };
  if (step !== 'send-failed') return { status: 'superseded' };
  session.reset();
  return { status: 'failed', error: sendError };
}
