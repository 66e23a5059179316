export interface AccountDeletionSteps {
  /** Returns false if the user who started the deletion is no longer signed in. */
  isCurrent(): boolean;
  retireLocal(): Promise<void>;
  deleteRemote(): Promise<void>;
  signOut(): Promise<void>;
}

export type AccountDeletionOutcome =
  | { status: 'session-changed' }
  | { status: 'local-cleanup-failed' }
  | { status: 'remote-unconfirmed' }
  | { status: 'deleted'; signedOut: boolean };

const tryStep = (step: () => Promise<void>): Promise<boolean> =>
  step().then(
    () => true,
    () => false,
  );

/** Deletes the account and signs the user out. Stops if a step fails. */
export async function deleteAccountWithLocalRetirement(
  steps: AccountDeletionSteps,
): Promise<AccountDeletionOutcome> {
  if (!steps.isCurrent()) return { status: 'session-changed' };
  if (!(await tryStep(steps.retireLocal))) return { status: 'local-cleanup-failed' };
  if (!steps.isCurrent()) return { status: 'session-changed' };
  if (!(await tryStep(steps.deleteRemote))) return { status: 'remote-unconfirmed' };
  // Doesn't sign out another user who has signed in during the deletion.
  const signedOut = !steps.isCurrent() || (await tryStep(steps.signOut));
  return { status: 'deleted', signedOut };
}
