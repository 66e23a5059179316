/** Returns the new data, but keeps the old objects where nothing has changed. This avoids rendering them again. */
export function reuseUnchangedData<Value>(old: Value, next: Value): Value {
  if (old === next) return old;
  if (!Array.isArray(old) || !Array.isArray(next)) return isDeepEqual(old, next) ? old : next;
  if (old.length === 0) return next.length === 0 ? old : next;
  // Used to find the records that are the same in both lists.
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
  // If one of the two lists is already correct, it is returned instead of a new one.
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
