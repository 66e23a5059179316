/**
 * Works something out once for each value and keeps it for as long as the value lives. Records and their lists never
 * change in place: what changed is a new list.
 */
export function memoizeByObject<Source extends object, Result>(
  workOut: (source: Source) => Result,
): (source: Source) => Result {
  const known = new WeakMap<Source, { result: Result }>();
  return (source) => {
    const kept = known.get(source) ?? { result: workOut(source) };
    known.set(source, kept);
    return kept.result;
  };
}
