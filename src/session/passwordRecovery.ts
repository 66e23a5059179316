import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

const RECOVERY_KEY = 'tandry_password_recovery_v1';
/** Whoever holds the phone next week must not choose a password in this person's place. */
const LIFE_MS = 3_600_000;

export interface Recovery {
  owner: string;
  /** They typed a code; otherwise they came through a link. */
  byCode?: boolean;
}

/** Notes who proved that the account is theirs: after a restart they still owe a new password. */
export const saveRecovery = (recovery: Recovery): Promise<void> =>
  setSecret(RECOVERY_KEY, JSON.stringify({ ...recovery, until: Date.now() + LIFE_MS }));

export const clearRecovery = (): Promise<void> => deleteSecret(RECOVERY_KEY);

export async function readRecovery(): Promise<Recovery | null> {
  const note = JSON.parse((await getSecret(RECOVERY_KEY)) ?? 'null');
  return note?.until > Date.now() ? note : null;
}
