import { randomUuid } from '@/src/platform/sealing';
import type { AuthSession } from '@/src/session/useAuth';
import type { CollectionRecord, CollectionRules, CollectionWrites } from './collectionRules';
import { OfflineQueuedError } from './queue/offlineQueuedError';
import { type Change, sendOrQueue } from './queue/sendOrQueue';
import type { RecordList } from './recordList';

/** How a signed-in person's records change: the server first, and what it can't be told now waits. The lists follow both. */
export function serverWrites<
  Item extends CollectionRecord,
  Create,
  Update extends { expectedVersion: number },
>(
  rules: CollectionRules<Item, Create>,
  session: AuthSession | null,
  list: RecordList<Item>,
): CollectionWrites<Item, Create, Update> {
  const { record } = rules;
  return {
    async create(request) {
      const made = rules.make(request, randomUuid(), new Date().toISOString());
      const change = { kind: `${record}.create`, payload: { request } } as const;
      const reply = await sendOrQueue(session, creating(change, list, made));
      if (!reply && !rules.withCreated) throw new OfflineQueuedError(change.kind, made.id);
      return reply ? (reply as Record<string, Item>)[record]! : made;
    },

    async update(id, request) {
      const payload = { id, request, before: list.before(id, request) };
      const reply = await sendNow(session, { kind: `${record}.update`, payload });
      return reply[record] as Item;
    },

    async archive(id, expectedVersion) {
      await sendNow(session, { kind: `${record}.archive`, payload: { id, expectedVersion } });
    },
  };
}

/** The change that makes this record; it has its id here until the server gives it one. */
export function creating<Item extends CollectionRecord>(
  { kind, payload }: Change,
  list: RecordList<Item>,
  made: Item | undefined,
): Change {
  const lookalikes = made ? list.lookalikes(made) : [];
  const marks = { clientEntityId: made?.id ?? randomUuid(), ...(lookalikes.length > 0 && { lookalikes }) };
  return { kind, payload: { ...payload, ...marks } };
}

/** Throws an `OfflineQueuedError` when the change waits. */
export async function sendNow(session: AuthSession | null, change: Change): Promise<Record<string, unknown>> {
  const reply = await sendOrQueue(session, change);
  if (!reply) throw new OfflineQueuedError(change.kind);
  return reply as Record<string, unknown>;
}
