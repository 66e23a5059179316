import { getSecret, setSecret } from '@/src/platform/secrets';

const consentKey = (owner: string) => `tandry.ocr-ai-consent.${owner.replace(/[^A-Za-z0-9_-]/g, '_')}`;

/** True if the user allows their receipt photos to be sent to the AI. Null if they haven't been asked yet. */
export async function readAiConsent(owner: string): Promise<boolean | null> {
  const storedConsent = await getSecret(consentKey(owner)).catch(() => null);
  if (storedConsent === 'yes') return true;
  return storedConsent === 'no' ? false : null;
}

export const saveAiConsent = (owner: string, accepted: boolean): Promise<void> =>
  setSecret(consentKey(owner), accepted ? 'yes' : 'no');
