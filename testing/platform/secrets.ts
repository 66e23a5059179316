import { phone } from '../testPhone';

/** What the app has stored, to look into and to prepare. */
export const storedSecrets = phone.secrets;

type Failure = (call: 'get' | 'set' | 'delete', key: string) => Error | null;
let failure: Failure | null = null;

/** Makes each call fail for which `when` gives an error; null ends it. */
export function failSecrets(when: Failure | null): void {
  failure = when;
}

async function called(...call: Parameters<Failure>): Promise<void> {
  const error = failure?.(...call);
  if (error) throw error;
}

export async function getSecret(key: string): Promise<string | null> {
  await called('get', key);
  return storedSecrets.get(key) ?? null;
}

export async function setSecret(key: string, value: string): Promise<void> {
  await called('set', key);
  storedSecrets.set(key, value);
}

export async function deleteSecret(key: string): Promise<void> {
  await called('delete', key);
  storedSecrets.delete(key);
}
