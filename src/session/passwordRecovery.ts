import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

const RECOVERY_STORAGE_KEY = 'tandry_password_recovery_v1';
/** The user must choose the new password within this time. */
const MAX_RECOVERY_AGE_MS = 3_600_000;

export interface PasswordRecovery {
  owner: string;
  /** True if the user has entered a code, and false if the user has opened a link. */
  byCode?: boolean;
}

/** Stores that the user may choose a new password, even after a restart of the app. */
export const saveRecovery = (recovery: PasswordRecovery): Promise<void> =>
  setSecret(RECOVERY_STORAGE_KEY, JSON.stringify({ ...recovery, until: Date.now() + MAX_RECOVERY_AGE_MS }));

export const clearRecovery = (): Promise<void> => deleteSecret(RECOVERY_STORAGE_KEY);

export async function readRecovery(): Promise<PasswordRecovery | null> {
  const storedRecovery = JSON.parse((await getSecret(RECOVERY_STORAGE_KEY)) ?? 'null');
  return storedRecovery?.until > Date.now() ? storedRecovery : null;
}
