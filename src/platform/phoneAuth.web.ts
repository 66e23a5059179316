import { request } from './http';
import type { PhoneAuthDriver } from './phoneAuth';

/** URL of a test server that imitates the SMS verification. Without it, browsers can't verify phone numbers. */
const server = process.env.EXPO_PUBLIC_PHONE_PROOF_URL?.trim();

let verified: { phone: string; idToken: string } | null = null;

const driver: PhoneAuthDriver = {
  verifyPhoneNumber(phone, _autoVerifySeconds, _forceResend, onState, onFailure) {
    postToServer('send', { phone })
      .then(({ verificationId }) => onState({ state: 'sent', verificationId, code: null }))
      .catch(onFailure);
  },
  async signInWithCode(verificationId, code) {
    const { phone, idToken } = await postToServer('confirm', { verificationId, code });
    verified = { phone, idToken };
    return idToken;
  },
  currentIdToken: async () => verified?.idToken ?? null,
  instantIdToken: async (phone) => (verified?.phone === phone ? verified.idToken : null),
  async cleanup() {
    verified = null;
  },
};

export const getPhoneAuthDriver = (): PhoneAuthDriver | null => (server ? driver : null);

/** Errors have a `code`, such as "auth/invalid-verification-code". */
async function postToServer(action: 'send' | 'confirm', body: Record<string, string>) {
  const reply = await request(`${server}/phone-proof/${action}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  const result = JSON.parse(await reply.text());
  if (reply.status === 200) return result;
  throw Object.assign(new Error(result.error), { code: result.code });
}
