/** Returns `next`, but reuses equal objects from `old`, so that React doesn't render unchanged data again. */
export function reuseUnchangedData<Value>(old: Value, next: Value): Value {
  if (old === next) return old;
  if (!Array.isArray(old) || !Array.isArray(next)) return isDeepEqual(old, next) ? old : next;
  if (old.length === 0) return next.length === 0 ? old : next;
  // Most records are the same objects in both lists, so only the others are compared.
  const oldRecords = new Set(old);
  const changedIds = new Set(next.filter((record) => !oldRecords.has(record)).map(({ id }) => id));
  const changedOldRecordsById = new Map(
    old.filter(({ id }) => changedIds.has(id)).map((record) => [record.id, record]),
  );
  const mergedRecords = next.map((record) => {
    const oldRecord = changedOldRecordsById.get(record.id);
    return isDeepEqual(oldRecord, record) ? oldRecord : record;
  });
  const isEqualToMergedRecords = (list: Value & unknown[]) =>
    mergedRecords.length === list.length && mergedRecords.every((record, index) => record === list[index]);
  // Returns an existing list if possible, because other results may be memoized for it.
  return isEqualToMergedRecords(old) ? old : isEqualToMergedRecords(next) ? next : (mergedRecords as Value);
}

function isDeepEqual(first: unknown, second: unknown): boolean {
  if (Object.is(first, second)) return true;
  if (!isObject(first) || !isObject(second)) return false;
  const keys = Object.keys(first);
  return (
    keys.length === Object.keys(second).length && keys.every((key) => isDeepEqual(first[key], second[key]))
  );
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
