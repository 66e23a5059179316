export interface AccountDeletionSteps {
  /** The person who asked is still here. */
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

const succeeds = (step: () => Promise<void>): Promise<boolean> =>
  step().then(
    () => true,
    () => false,
  );

/** First the device, then the server, then the session: each only when the one before is done for the same person. */
export async function deleteAccountWithLocalRetirement(
  steps: AccountDeletionSteps,
): Promise<AccountDeletionOutcome> {
  if (!steps.isCurrent()) return { status: 'session-changed' };
  if (!(await succeeds(steps.retireLocal))) return { status: 'local-cleanup-failed' };
  if (!steps.isCurrent()) return { status: 'session-changed' };
  if (!(await succeeds(steps.deleteRemote))) return { status: 'remote-unconfirmed' };
  // Whoever is signed in by now stays so.
  const signedOut = !steps.isCurrent() || (await succeeds(steps.signOut));
  return { status: 'deleted', signedOut };
}
