import type { CollectionRecord, CollectionRules } from './collectionRules';
import type { QueuedMutation } from './mutationQueue';
import { edited, without } from './recordLists';

/**
 * The list as the person left it, however the app ended: what the cache holds, with the changes that still wait in the
 * queue. Null when there is neither.
 */
export function withWaitingChanges<Item extends CollectionRecord, Create>(
  { record, withCreated }: CollectionRules<Item, Create>,
  cached: Item[] | null,
  queue: QueuedMutation[],
): Item[] | null {
  const waiting = queue.filter(({ kind }) => kind.startsWith(`${record}.`));
  if (waiting.length === 0) return cached;
  const created = withCreated?.(cached ?? [], waiting) ?? cached ?? [];
  return waiting.reduce((list, { kind, payload }) => {
    const { id, request } = payload as { id: string; request?: { expectedVersion: number } };
    if (kind === `${record}.archive`) return without(list, id);
    return kind === `${record}.update` && request ? edited(list, id, request) : list;
  }, created);
}
