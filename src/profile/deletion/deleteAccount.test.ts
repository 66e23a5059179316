import { type AccountDeletionSteps, deleteAccountWithLocalRetirement } from './deleteAccount';

type Step = 'retireLocal' | 'deleteRemote' | 'signOut';

/** `failing`: the step that fails; `leaving`: the step during which somebody else takes over. */
async function play({ failing, leaving }: { failing?: Step; leaving?: Step | 'start' }) {
  const done: Step[] = [];
  let current = leaving !== 'start';
  const step = (name: Step) => async () => {
    done.push(name);
    if (name === leaving) current = false;
    if (name === failing) throw new Error(name);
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
  [{ failing: 'retireLocal' }, 1, { status: 'local-cleanup-failed' }],
  [{ failing: 'deleteRemote' }, 2, { status: 'remote-unconfirmed' }],
  [{ failing: 'signOut' }, 3, { status: 'deleted', signedOut: false }],
  [{ leaving: 'start' }, 0, { status: 'session-changed' }],
  [{ leaving: 'retireLocal' }, 1, { status: 'session-changed' }],
  [{ leaving: 'deleteRemote' }, 2, { status: 'deleted', signedOut: true }],
] as const)('%j stops after %i steps: %j', async (trouble, steps, outcome) => {
  expect(await play(trouble)).toEqual([steps, outcome]);
});
