import {
  emailResetStartErrorMessage,
  emailSignupStartBlockMessage,
  errorStatus,
  phoneResetSendErrorMessage,
  phoneSendErrorMessage,
} from '../authMessages';
import { emailDelivery } from '../emailCodeDelivery';
import { phoneFlow, type VerificationPurpose } from '../phoneFlows';
import { startAndAwaitDelivery } from '../phoneVerification';
import type { SignupMethod } from '../signupMethods';
import { tandryApi } from '../tandryApi';

/** How a refusal reads, and at which statuses the address or the number itself is to blame. */
const refusals = {
  signup: {
    email: { messageOf: emailSignupStartBlockMessage, blaming: [400, 403, 409, 429] },
    phone: { messageOf: phoneSendErrorMessage, blaming: [] as number[] },
  },
  reset: {
    email: { messageOf: emailResetStartErrorMessage, blaming: [400, 404] },
    phone: { messageOf: phoneResetSendErrorMessage, blaming: [404] },
  },
};

export type CodeAnswer =
  | { type: 'granted' }
  /** It is too soon for another code, but the one that has come is still good. */
  | { type: 'sent-before' }
  | { type: 'refused'; message: string; blamesField: boolean }
  /** The flow was given up meanwhile. */
  | { type: 'superseded' };

/** Asks whether a code may go out. To a number it has gone out then; to an address it is yet to be sent. */
export async function requestCode(
  purpose: VerificationPurpose,
  method: SignupMethod,
  destination: string,
): Promise<CodeAnswer> {
  try {
    if (method === 'phone') {
      const outcome = await startAndAwaitDelivery(phoneFlow(purpose), destination);
      if (outcome.status === 'failed') throw outcome.error;
      if (outcome.status === 'superseded') return { type: 'superseded' };
    } else if (purpose === 'signup') {
      await tandryApi!.emailSignupStart(destination);
    } else {
      await tandryApi!.emailResetStart(destination);
    }
    return { type: 'granted' };
  } catch (error) {
    const isTooSoon = errorStatus(error) === 429;
    if (isTooSoon && method === 'email' && emailDelivery(purpose).goodSince(destination)) {
      return { type: 'sent-before' };
    }
    const { messageOf, blaming } = refusals[purpose][method];
    const message = messageOf(error);
    // A sign-up by e-mail goes on when our server only failed to answer: the code takes another way.
    return message === null
      ? { type: 'granted' }
      : { type: 'refused', message, blamesField: blaming.includes(errorStatus(error)) };
  }
}
