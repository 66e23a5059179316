/**
 * The new value made of the old objects wherever nothing about them changed, and the very old value when nothing did at
 * all: what a screen draws by stays the same then. Records of lists are told by their `id`.
 */
export function reuseUnchanged<Value>(old: Value, next: Value): Value {
  if (old === next) return old;
  if (!Array.isArray(old) || !Array.isArray(next)) return same(old, next) ? old : next;
  if (old.length === 0) return next.length === 0 ? old : next;
  // Most records are the very same objects: only the others are looked up.
  const there = new Set(old);
  const ids = new Set(next.filter((record) => !there.has(record)).map(({ id }) => id));
  const known = new Map(old.filter(({ id }) => ids.has(id)).map((record) => [record.id, record]));
  const kept = next.map((record) => {
    const before = known.get(record.id);
    return same(before, record) ? before : record;
  });
  const isKept = (list: Value & unknown[]) =>
    kept.length === list.length && kept.every((record, index) => record === list[index]);
  // Where the new list has all the right objects already, it may be known to others as it is.
  return isKept(old) ? old : isKept(next) ? next : (kept as Value);
}

function same(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isObject(one) || !isObject(other)) return false;
  const keys = Object.keys(one);
  return keys.length === Object.keys(other).length && keys.every((key) => same(one[key], other[key]));
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
