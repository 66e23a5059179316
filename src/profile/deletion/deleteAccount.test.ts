import { type AccountDeletionSteps, deleteAccountWithLocalRetirement } from './deleteAccount';

type Step = 'retireLocal' | 'deleteRemote' | 'signOut';

/** Runs the deletion. The step `failsAt` throws an error, and another user signs in during the step `userChangesAt`. */
async function runDeletion({ failsAt, userChangesAt }: { failsAt?: Step; userChangesAt?: Step | 'start' }) {
  const done: Step[] = [];
  let current = userChangesAt !== 'start';
  const step = (name: Step) => async () => {
    done.push(name);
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

test.each([
  [{}, 3, { status: 'deleted', signedOut: true }],
  [{ failsAt: 'retireLocal' }, 1, { status: 'local-cleanup-failed' }],
  [{ failsAt: 'deleteRemote' }, 2, { status: 'remote-unconfirmed' }],
  [{ failsAt: 'signOut' }, 3, { status: 'deleted', signedOut: false }],
  [{ userChangesAt: 'start' }, 0, { status: 'session-changed' }],
  [{ userChangesAt: 'retireLocal' }, 1, { status: 'session-changed' }],
  [{ userChangesAt: 'deleteRemote' }, 2, { status: 'deleted', signedOut: true }],
] as const)(
  'deletes an account, and stops if a step fails or another user signs in (%j)',
  async (options, steps, outcome) => {
    expect(await runDeletion(options)).toEqual([steps, outcome]);
  },
);
