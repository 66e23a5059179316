import {
  authErrorMessage,
  firebasePhoneErrorMessage,
  phoneResetSendErrorMessage,
  phoneSendErrorMessage,
} from '../authMessages';
import {
  emailCodeErrorFor,
  emailCodeSentAtFor,
  emailCodeStateFor,
  emailDelivery,
  useEmailCodeDelivery,
} from '../emailCodeDelivery';
import { phoneFlow, usePhoneFlow, type VerificationPurpose } from '../phoneFlows';
import type { PhoneFlowSnapshot } from '../phoneVerification';
import { timed } from '../timingLog';
import { type AuthContextValue, useAuth } from '../useAuth';

/** A code that is on its way to somebody, or there already, and what can be done with it. */
export interface SentCode {
  delivery: 'sending' | 'ready' | 'failed';
  sentAt: number | null;
  sendError: unknown;
  /** The code, when the phone read it from the SMS by itself. */
  autoCode: string | null;
  /** The number is proven, perhaps without a code. */
  phoneVerified: boolean;

  check(code: string): Promise<unknown>;
  /** Rejects when the new code could not be sent; false: none is needed any more. */
  sendAgain(): Promise<boolean>;
  giveUp(): void;
  checkErrorMessage(error: unknown): string;
  sendErrorMessage(error: unknown): string;
}

export function useSentCode(
  channel: 'email' | 'phone',
  purpose: VerificationPurpose,
  destination: string,
): SentCode {
  const auth = useAuth();
  const sms = usePhoneFlow(purpose);
  const email = useEmailCodeDelivery(purpose);
  return channel === 'phone'
    ? { ...smsState(sms), ...smsActions(purpose) }
    : {
        delivery: emailCodeStateFor(email, destination),
        sentAt: emailCodeSentAtFor(email, destination),
        sendError: emailCodeErrorFor(email, destination),
        autoCode: null,
        phoneVerified: false,
        ...emailActions(purpose, destination, auth),
      };
}

const deliveryAt: Partial<Record<PhoneFlowSnapshot['step'], SentCode['delivery']>> = {
  sending: 'sending',
  'send-failed': 'failed',
};

const smsState = ({ step, sentAt, sendError, autoCode }: PhoneFlowSnapshot) => ({
  delivery: deliveryAt[step] ?? 'ready',
  sentAt,
  sendError,
  autoCode,
  phoneVerified: step === 'verified',
});

const smsActions = (purpose: VerificationPurpose) => {
  const flow = phoneFlow(purpose);
  return {
    check: flow.confirm,
    async sendAgain() {
      if (!(await flow.resend())) return false;
      await flow.delivered();
      const { sendError } = flow.snapshot();
      if (sendError) throw sendError;
      return true;
    },
    giveUp: flow.reset,
    checkErrorMessage: firebasePhoneErrorMessage,
    sendErrorMessage: purpose === 'reset' ? phoneResetSendErrorMessage : phoneSendErrorMessage,
  };
};

const emailActions = (purpose: VerificationPurpose, address: string, auth: AuthContextValue) => {
  const delivery = emailDelivery(purpose);
  const [send, verify] =
    purpose === 'reset'
      ? [auth.sendPasswordResetCode, auth.verifyPasswordResetCode]
      : [auth.sendEmailCode, auth.verifyEmailCode];
  return {
    async check(code: string) {
      await timed('email-verify', () => verify(address, code));
      delivery.spend();
    },
    async sendAgain() {
      delivery.start(address, send);
      await delivery.delivered();
      const { error } = delivery.snapshot();
      if (error) throw error;
      return true;
    },
    giveUp: delivery.reset,
    checkErrorMessage: authErrorMessage,
    sendErrorMessage: authErrorMessage,
  };
};
