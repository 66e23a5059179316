/*
 * Proves phone numbers on the web through a test server, and offers no driver when no server URL
 * is configured. A send request yields the verification ID, which the confirm request needs
 * together with the code. The confirmed number and its token stay in one module variable, which
 * the later token queries read until cleanup clears it.
 */
import { request } from './http';
import type { PhoneAuthDriver } from './phoneAuth';

/** The URL of a test server that is used instead of real SMS messages. */
const testServerUrl = process.env.EXPO_PUBLIC_PHONE_PROOF_URL?.trim();

let verifiedPhone: { phone: string; idToken: string } | null = null;

const phoneAuthDriver: PhoneAuthDriver = {
  verifyPhoneNumber(phone, _autoVerifySeconds, _forceResend, onState, onFailure) {
    postToTestServer('send', { phone })
      .then(({ verificationId }) => onState({ state: 'sent', verificationId, code: null }))
      .catch(onFailure);
  },
  async signInWithCode(verificationId, code) {
    const { phone, idToken } = await postToTestServer('confirm', { verificationId, code });
    verifiedPhone = { phone, idToken };
    return idToken;
  },
  currentIdToken: async () => verifiedPhone?.idToken ?? null,
  // Compares the strings exactly, so the same number written in another format gives null.
  instantIdToken: async (phone) => (verifiedPhone?.phone === phone ? verifiedPhone.idToken : null),
  async cleanup() {
    verifiedPhone = null;
  },
};

export const getPhoneAuthDriver = (): PhoneAuthDriver | null => (testServerUrl ? phoneAuthDriver : null);

/** Sends a request to the test server. Errors have a `code`, such as "auth/invalid-verification-code". */
async function postToTestServer(action: 'send' | 'confirm', body: Record<string, string>) {
  const reply = await request(`${testServerUrl}/phone-proof/${action}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  // The body is parsed before the status is checked, so error replies must be JSON too.
  const result = JSON.parse(await reply.text());
  if (reply.status === 200) return result;
  throw Object.assign(new Error(result.error), { code: result.code });
}
