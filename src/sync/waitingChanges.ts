import type { CollectionRecord, CollectionRules } from './collectionRules';
import { withoutDoubles } from './doubles';
import { pendingCreates } from './optimisticRecords';
import type { Answer } from './queue/answers';
import { recordIn, upToDate } from './queue/currentId';
import type { QueuedMutation } from './queue/queuedMutation';
import { makesRecord } from './queue/queuedMutation';

/** A list of the server's records, with what came back for changes of this phone. */
export function withAnswers<Item extends CollectionRecord, Create>(
  { record, place, archived }: CollectionRules<Item, Create>,
  list: Item[],
  answers: Answer[],
): Item[] {
  const made: Item[] = [];
  const changed = new Map<unknown, Item | null>();
  for (const { kind, payload, reply } of answers) {
    if (!kind.startsWith(`${record}.`)) continue;
    const told = recordIn<Item>(kind, reply);
    if (kind.endsWith('.archive')) changed.set(payload.id, null);
    else if (told && makesRecord(kind)) made.push(told);
    else if (told) changed.set(told.id, told);
  }
  if (made.length + changed.size === 0) return list;

  const news = made.filter(({ id, version }) => !list.some((old) => old.id === id && old.version >= version));
  return (news.length > 0 ? place(list, ...news) : list).flatMap((old) => {
    const answer = changed.get(old.id);
    if (answer === null) return archived ? [archived(old)] : [];
    return answer && answer.version >= old.version ? [answer] : [old];
  });
}

/** The list as the person knows it: over what the server holds lies everything that still waits to be sent. */
export function withWaiting<Item extends CollectionRecord, Create>(
  rules: CollectionRules<Item, Create>,
  list: Item[],
  queue: QueuedMutation[],
  ids: ReadonlyMap<string, string>,
): Item[] {
  const { record, make, place } = rules;
  const waiting = queue
    // A create that was answered stands in the list already.
    .filter(
      ({ kind, payload }) => kind.startsWith(`${record}.`) && !ids.has(payload.clientEntityId as string),
    )
    .map((change) => ({ ...change, payload: upToDate(change.payload, ids) }));
  if (waiting.length === 0) return list;

  const withCreated =
    rules.withCreated?.(list, waiting) ?? place(list, ...pendingCreates(waiting, `${record}.create`, make));
  const edits = new Map<unknown, object | null>();
  for (const { kind, payload } of waiting) {
    const { id, request } = payload;
    if (kind.endsWith('.archive')) edits.set(id, null);
    if (!kind.endsWith('.update')) continue;
    // The record keeps its version: the server has not made a new one yet.
    const { expectedVersion: _, ...fields } = request as { expectedVersion: number };
    edits.set(id, { ...edits.get(id), ...fields });
  }
  const edited = (item: Item): Item => (edits.get(item.id) ? { ...item, ...edits.get(item.id) } : item);
  const records = withoutDoubles(withCreated, waiting, ids, edited);
  if (edits.size === 0) return records;
  return records.flatMap((item) => {
    if (edits.get(item.id) !== null) return [edited(item)];
    return rules.archived ? [rules.archived(item)] : [];
  });
}
