import { testPhone } from '../testPhone';

/** The secrets that are stored on the phone. Tests can read and change them. */
export const storedSecrets = testPhone.secrets;

type GetError = (call: 'get' | 'set' | 'delete', key: string) => Error | null;
let getSimulatedError: GetError | null = null;

/** Makes the secret storage fail if `when` returns an error. `failSecrets(null)` ends the simulation. */
export function failSecrets(when: GetError | null): void {
  getSimulatedError = when;
}

async function throwSimulatedError(...call: Parameters<GetError>): Promise<void> {
  const error = getSimulatedError?.(...call);
  if (error) throw error;
}

export async function getSecret(key: string): Promise<string | null> {
  await throwSimulatedError('get', key);
  return storedSecrets.get(key) ?? null;
}

export async function setSecret(key: string, value: string): Promise<void> {
  await throwSimulatedError('set', key);
  storedSecrets.set(key, value);
}

export async function deleteSecret(key: string): Promise<void> {
  await throwSimulatedError('delete', key);
  storedSecrets.delete(key);
}
