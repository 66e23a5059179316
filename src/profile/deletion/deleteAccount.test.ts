/*
 * Runs the account deletion with fake steps and checks its outcome together with the number of
 * steps that were started. The rows let each step fail in turn, or let another user sign in at
 * different moments. The count shows that later steps are skipped, which the outcome alone
 * wouldn't prove.
 */
import { type AccountDeletionSteps, deleteAccountWithLocalRetirement } from './deleteAccount';

type Step = 'retireLocal' | 'deleteRemote' | 'signOut';

/** Runs the deletion of an account. The step `failsAt` fails. Another user signs in during the step `userChangesAt`. */
async function runDeletion({ failsAt, userChangesAt }: { failsAt?: Step; userChangesAt?: Step | 'start' }) {
  const done: Step[] = [];
  let current = userChangesAt !== 'start';
  const step = (name: Step) => async () => {
    // Recorded before the step can fail, so a failed step counts too: if `deleteRemote` fails, the
    // count is 2.
    done.push(name);
    // The change happens while the step is running, so the next call of `isCurrent` returns false.
    if (name === userChangesAt) current = false;
    if (name === failsAt) throw new Error(name);
  };
  const steps: AccountDeletionSteps = {
    isCurrent: () => current,
    retireLocal: step('retireLocal'),
    deleteRemote: step('deleteRemote'),
    signOut: step('signOut'),
  };
  const outcome = await deleteAccountWithLocalRetirement(steps);
  return [done.length, outcome];
}

// In the last row the count is 2, although `signedOut` is true: the first user is already gone, so
// `signOut` isn't called.
test.each([
  ['every step succeeds', {}, 3, { status: 'deleted', signedOut: true }],
  ["the local data can't be deleted", { failsAt: 'retireLocal' }, 1, { status: 'local-cleanup-failed' }],
  ['the server request fails', { failsAt: 'deleteRemote' }, 2, { status: 'remote-unconfirmed' }],
  ['the sign-out fails', { failsAt: 'signOut' }, 3, { status: 'deleted', signedOut: false }],
  ['another user has signed in', { userChangesAt: 'start' }, 0, { status: 'session-changed' }],
  [
    'another user signs in while local data is deleted',
    { userChangesAt: 'retireLocal' },
    1,
    { status: 'session-changed' },
  ],
  [
    'another user signs in during the server request',
    { userChangesAt: 'deleteRemote' },
    2,
    { status: 'deleted', signedOut: true },
  ],
] as const)('reports whether the account was deleted if %s', async (_, options, stepCount, outcome) => {
  expect(await runDeletion(options)).toEqual([stepCount, outcome]);
});
