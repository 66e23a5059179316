import { getSecret, setSecret } from '@/src/platform/secrets';

const getConsentKey = (owner: string) => `tandry.ocr-ai-consent.${owner.replace(/[^A-Za-z0-9_-]/g, '_')}`;

/** True if the user allows the app to send receipt photos to the AI. Null if the user hasn't been asked yet. */
export async function readAiConsent(owner: string): Promise<boolean | null> {
  const storedConsent = await getSecret(getConsentKey(owner)).catch(() => null);
  if (storedConsent === 'yes') return true;
  return storedConsent === 'no' ? false : null;
}

export const saveAiConsent = (owner: string, accepted: boolean): Promise<void> =>
  setSecret(getConsentKey(owner), accepted ? 'yes' : 'no');
