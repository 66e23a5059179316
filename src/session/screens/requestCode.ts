import {
  emailResetStartErrorMessage,
  emailSignupStartBlockMessage,
  getErrorStatus,
  phoneResetSendErrorMessage,
  phoneSendErrorMessage,
} from '../authMessages';
import { emailDelivery } from '../emailCodeDelivery';
import { phoneFlow, type VerificationPurpose } from '../phoneFlows';
import { startAndAwaitDelivery } from '../phoneVerification';
import type { SignupMethod } from '../signupMethods';
import { tandryApi } from '../tandryApi';

/** The error messages for codes that the server refuses to send. */
const rejectionMessages = {
  signup: {
    email: { getMessage: emailSignupStartBlockMessage, invalidFieldStatuses: [400, 403, 409, 429] },
    phone: { getMessage: phoneSendErrorMessage, invalidFieldStatuses: [] as number[] },
  },
  reset: {
    email: { getMessage: emailResetStartErrorMessage, invalidFieldStatuses: [400, 404] },
    phone: { getMessage: phoneResetSendErrorMessage, invalidFieldStatuses: [404] },
  },
};

export type CodeRequestResult =
  | { type: 'allowed' }
  /** It is too early to send a new code, but the last code is still valid. */
  | { type: 'already-sent' }
  | { type: 'rejected'; message: string; isFieldInvalid: boolean }
  /** The user has canceled the request or started another one. */
  | { type: 'superseded' };

/** Sends a code by SMS. For an email address, it only checks whether a code may be sent. */
export async function requestCode(
  purpose: VerificationPurpose,
  method: SignupMethod,
  destination: string,
): Promise<CodeRequestResult> {
  try {
    if (method === 'phone') {
      const delivery = await startAndAwaitDelivery(phoneFlow(purpose), destination);
      if (delivery.status === 'failed') throw delivery.error;
      if (delivery.status === 'superseded') return { type: 'superseded' };
    } else if (purpose === 'signup') {
      await tandryApi!.emailSignupStart(destination);
    } else {
      await tandryApi!.emailResetStart(destination);
    }
    return { type: 'allowed' };
  } catch (error) {
    const isRequestTooSoon = getErrorStatus(error) === 429;
    if (
      isRequestTooSoon &&
      method === 'email' &&
      emailDelivery(purpose).getSentTimeOfValidCode(destination)
    ) {
      return { type: 'already-sent' };
    }
    const { getMessage, invalidFieldStatuses } = rejectionMessages[purpose][method];
    const message = getMessage(error);
    // Without an error message, the user can continue the sign-up.
    return message === null
      ? { type: 'allowed' }
      : { type: 'rejected', message, isFieldInvalid: invalidFieldStatuses.includes(getErrorStatus(error)) };
  }
}
