import { edited, without } from '@/src/ledger/recordLists';
import type { CollectionRecord, CollectionRules } from './collectionRules';
import { listPendingMutations } from './queue/mutationQueue';

/** What the owner's queue does to a list of records, as the person saw it before the app ended; null when it does nothing. */
export async function findWaitingChanges<Item extends CollectionRecord, Create>(
  { record, withCreated }: CollectionRules<Item, Create>,
  owner: string,
): Promise<((list: Item[]) => Item[]) | null> {
  const queue = await listPendingMutations(owner);
  const waiting = queue.filter(({ kind }) => kind.startsWith(`${record}.`));
  if (waiting.length === 0) return null;
  return (list) =>
    waiting.reduce((changed, { kind, payload }) => {
      const { id, request } = payload as { id: string; request?: { expectedVersion: number } };
      if (kind === `${record}.archive`) return without(changed, id);
      return kind === `${record}.update` && request ? edited(changed, id, request) : changed;
    }, withCreated?.(list, waiting) ?? list);
}
