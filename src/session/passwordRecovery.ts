import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

const RECOVERY_KEY = 'tandry_password_recovery_v1';
/** Whoever holds the phone next week must not choose a password in this person's place. */
const LIFE_MS = 3_600_000;

/** Notes who came through a recovery link: after a reload they still owe a new password. */
export const noteRecovery = (owner: string): Promise<void> =>
  setSecret(RECOVERY_KEY, JSON.stringify({ owner, until: Date.now() + LIFE_MS }));

export const forgetRecovery = (): Promise<void> => deleteSecret(RECOVERY_KEY);

export async function recoveringOwner(): Promise<string | null> {
  const note = JSON.parse((await getSecret(RECOVERY_KEY)) ?? 'null');
  return note?.until > Date.now() ? note.owner : null;
}
