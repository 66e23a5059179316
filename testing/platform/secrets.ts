import { testPhone } from '../testPhone';

/** The secrets that are stored on the phone. Tests can read and change them. */
export const storedSecrets = testPhone.secrets;

type GetError = (call: 'get' | 'set' | 'delete', key: string) => Error | null;
let getError: GetError | null = null;

/** Makes calls fail. `when` returns the error, or null if the call should succeed. Call it with null to stop. */
export function failSecrets(when: GetError | null): void {
  getError = when;
}

async function startOperation(...call: Parameters<GetError>): Promise<void> {
  const error = getError?.(...call);
  if (error) throw error;
}

export async function getSecret(key: string): Promise<string | null> {
  await startOperation('get', key);
  return storedSecrets.get(key) ?? null;
}

export async function setSecret(key: string, value: string): Promise<void> {
  await startOperation('set', key);
  storedSecrets.set(key, value);
}

export async function deleteSecret(key: string): Promise<void> {
  await startOperation('delete', key);
  storedSecrets.delete(key);
}
