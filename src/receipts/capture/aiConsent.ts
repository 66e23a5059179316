import { getSecret, setSecret } from '@/src/platform/secrets';

const consentKey = (owner: string) => `tandry.ocr-ai-consent.${owner.replace(/[^A-Za-z0-9_-]/g, '_')}`;

/** Whether this owner lets receipt photos be sent to the AI; null: never asked. */
export async function readAiConsent(owner: string): Promise<boolean | null> {
  const answer = await getSecret(consentKey(owner)).catch(() => null);
  if (answer === 'yes') return true;
  return answer === 'no' ? false : null;
}

export const saveAiConsent = (owner: string, accepted: boolean): Promise<void> =>
  setSecret(consentKey(owner), accepted ? 'yes' : 'no');
