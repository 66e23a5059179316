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

/** A code for the user that was sent or is being sent. */
export interface SentCode {
  delivery: 'sending' | 'ready' | 'failed';
  sentAt: number | null;
  sendError: unknown;
  /** The code that the phone has read from the SMS automatically, or null. */
  autoCode: string | null;
  /** True if the user's phone number is already verified. */
  phoneVerified: boolean;

  verify(code: string): Promise<unknown>;
  /** Sends a new code. Returns false if no new code is needed. */
  resend(): Promise<boolean>;
  cancel(): void;
  checkErrorMessage(error: unknown): string;
  sendErrorMessage(error: unknown): string;
}

export function useSentCode(
  channel: 'email' | 'phone',
  purpose: VerificationPurpose,
  destination: string,
): SentCode {
  const auth = useAuth();
  const smsState = usePhoneFlow(purpose);
  const emailState = useEmailCodeDelivery(purpose);
  return channel === 'phone'
    ? { ...getSmsState(smsState), ...createSmsActions(purpose) }
    : {
        delivery: emailCodeStateFor(emailState, destination),
        sentAt: emailCodeSentAtFor(emailState, destination),
        sendError: emailCodeErrorFor(emailState, destination),
        autoCode: null,
        phoneVerified: false,
        ...createEmailActions(purpose, destination, auth),
      };
}

const deliveryStateByStep: Partial<Record<PhoneFlowSnapshot['step'], SentCode['delivery']>> = {
  sending: 'sending',
  'send-failed': 'failed',
};

const getSmsState = ({ step, sentAt, sendError, autoCode }: PhoneFlowSnapshot) => ({
  delivery: deliveryStateByStep[step] ?? 'ready',
  sentAt,
  sendError,
  autoCode,
  phoneVerified: step === 'verified',
});

const createSmsActions = (purpose: VerificationPurpose) => {
  const phoneVerification = phoneFlow(purpose);
  return {
    verify: phoneVerification.confirm,
    async resend() {
      if (!(await phoneVerification.resend())) return false;
      await phoneVerification.delivered();
      const { sendError } = phoneVerification.snapshot();
      if (sendError) throw sendError;
      return true;
    },
    cancel: phoneVerification.reset,
    checkErrorMessage: firebasePhoneErrorMessage,
    sendErrorMessage: purpose === 'reset' ? phoneResetSendErrorMessage : phoneSendErrorMessage,
  };
};

const createEmailActions = (purpose: VerificationPurpose, address: string, auth: AuthContextValue) => {
  const delivery = emailDelivery(purpose);
  const [send, verify] =
    purpose === 'reset'
      ? [auth.sendPasswordResetCode, auth.verifyPasswordResetCode]
      : [auth.sendEmailCode, auth.verifyEmailCode];
  return {
    async verify(code: string) {
      await timed('email-verify', () => verify(address, code));
      delivery.markUsed();
    },
    async resend() {
      delivery.start(address, send);
      await delivery.delivered();
      const { error } = delivery.snapshot();
      if (error) throw error;
      return true;
    },
    cancel: delivery.reset,
    checkErrorMessage: authErrorMessage,
    sendErrorMessage: authErrorMessage,
  };
};
