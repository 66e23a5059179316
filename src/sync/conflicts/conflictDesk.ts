import { keepUnchanged } from '@/src/ledger/keepUnchanged';
import { without } from '@/src/ledger/recordLists';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { upToDate } from '../queue/currentId';
import { listMutationConflicts } from '../queue/mutationConflicts';
import type { MutationConflict } from '../queue/queuedMutation';

interface ConflictDeskState {
  conflicts: MutationConflict[];
  loading: boolean;
  /** The conflict that is being settled: one at a time. */
  settling: string | null;
  /** What the last step came to, as a text key. */
  message: string | null;
}

export type ConflictDesk = ReturnType<typeof createConflictDesk>;

/** Where a signed-in person settles the changes that the server refused. */
export function createConflictDesk(owner: string) {
  const { snapshot, subscribe, publish } = createSnapshotStore<ConflictDeskState>({
    conflicts: [],
    loading: true,
    settling: null,
    message: null,
  });
  const show = (news: Partial<ConflictDeskState>) => publish({ ...snapshot(), ...news });
  /** Moves with each load and step: what was listed before says nothing any more. */
  let turn = 0;

  async function load(): Promise<void> {
    if (snapshot().settling) return;
    turn += 1;
    const mine = turn;
    show({ loading: true });
    const listed = await listMutationConflicts(owner).catch(() => null);
    if (mine !== turn) return;
    if (!listed) {
      show({ loading: false, message: 'loadError' });
      return;
    }
    // What it names may have got another id since it was refused.
    const current = listed.map((conflict) => ({ ...conflict, payload: upToDate(conflict.payload) }));
    show({ loading: false, conflicts: keepUnchanged(snapshot().conflicts, current) });
  }

  /** Runs the step that settles a conflict; gives false when it failed. While another one runs, nothing happens. */
  async function settle(
    conflict: MutationConflict,
    step: () => Promise<void>,
    messages: { done: string; failed: string | null },
  ): Promise<boolean | null> {
    if (snapshot().settling) return null;
    turn += 1;
    show({ settling: conflict.id, loading: false, message: null });
    const done = await step().then(
      () => true,
      () => false,
    );
    const { conflicts } = snapshot();
    show({
      settling: null,
      message: done ? messages.done : messages.failed,
      conflicts: done ? without(conflicts, conflict.id) : conflicts,
    });
    void load();
    return done;
  }

  return { snapshot, subscribe, load, settle, say: (message: string) => show({ message }) };
}
