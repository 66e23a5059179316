import { request } from './http';
import type { PhoneProofDriver } from './phoneAuth';

/** Only a server for trying things out hands codes to a page; real proofs need a phone. */
const server = process.env.EXPO_PUBLIC_PHONE_PROOF_URL?.trim();

let current: { phone: string; idToken: string } | null = null;

const driver: PhoneProofDriver = {
  verifyPhoneNumber(phone, _autoVerifySeconds, _forceResend, onState, onFailure) {
    post('send', { phone })
      .then(({ verificationId }) => onState({ state: 'sent', verificationId, code: null }))
      .catch(onFailure);
  },
  async signInWithCode(verificationId, code) {
    const { phone, idToken } = await post('confirm', { verificationId, code });
    current = { phone, idToken };
    return idToken;
  },
  currentIdToken: async () => current?.idToken ?? null,
  instantIdToken: async (phone) => (current?.phone === phone ? current.idToken : null),
  async cleanup() {
    current = null;
  },
};

export const getPhoneProofDriver = (): PhoneProofDriver | null => (server ? driver : null);

/** A refusal carries the code that tells it apart, such as "auth/invalid-verification-code". */
async function post(action: 'send' | 'confirm', body: Record<string, string>) {
  const reply = await request(`${server}/phone-proof/${action}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  const answer = JSON.parse(await reply.text());
  if (reply.status === 200) return answer;
  throw Object.assign(new Error(answer.error), { code: answer.code });
}
