import { edited, replaced, without } from '@/src/ledger/recordLists';
import { randomUuid } from '@/src/platform/sealing';
import type { AuthSession } from '@/src/session/useAuth';
import type { CachedCell } from './cachedCell';
import type { CollectionRecord, CollectionRules, CollectionWrites } from './collectionRules';
import { OfflineQueuedError } from './queue/offlineQueuedError';
import { sendOrQueue } from './queue/sendOrQueue';

/** How a signed-in person's records change: the server first; what waits in the queue shows in the list already. */
export function serverWrites<
  Item extends CollectionRecord,
  Create,
  Update extends { expectedVersion: number },
>(
  rules: CollectionRules<Item, Create>,
  session: AuthSession | null,
  cell: CachedCell<Item[]>,
): CollectionWrites<Item, Create, Update> {
  const { record, place } = rules;
  return {
    async create(request) {
      const id = randomUuid();
      const change = rules.withCreated
        ? { entityKey: `${record}:${id}`, payload: { request, clientEntityId: id } }
        : { entityKey: null, payload: { request } };
      const reply = await sendOrQueue(session, { kind: `${record}.create`, ...change });
      if (!reply && !rules.withCreated) throw new OfflineQueuedError(`${record}.create`);
      const made = reply ? (reply[record] as Item) : rules.make(request, id, new Date().toISOString());
      cell.change((list) => place(list, made));
      return made;
    },

    async update(id, request) {
      const kind = `${record}.update` as const;
      const reply = await sendOrQueue(session, {
        kind,
        entityKey: `${record}:${id}`,
        payload: { id, request },
      });
      if (!reply) {
        cell.change((list) => edited(list, id, request));
        throw new OfflineQueuedError(kind);
      }
      const changed = reply[record] as Item;
      cell.change((list) => replaced(list, changed));
      return changed;
    },

    async archive(id, expectedVersion) {
      const kind = `${record}.archive` as const;
      const reply = await sendOrQueue(session, {
        kind,
        entityKey: `${record}:${id}`,
        payload: { id, expectedVersion },
      });
      cell.change((list) => without(list, id));
      if (!reply) throw new OfflineQueuedError(kind);
    },
  };
}
