type Path = (string | number)[];
type Parts = Record<string | number, unknown>;

/** Puts a value at a place, or some records of a list in place of others. Stored as it is, so its form stays. */
export type Step = [path: Path, value: unknown] | [path: Path, from: number, gone: number, come: unknown[]];

const most = 500;

/**
 * How one JSON value becomes the next: little to store where one record among thousands has changed. What is the very
 * same object in both is not looked into. Null where the next value itself is no longer than that.
 */
export function stepsBetween(before: unknown, after: unknown): Step[] | null {
  const steps: Step[] = [];

  /** Gives false as soon as it isn't worth it any more. */
  const compare = (old: unknown, next: unknown, path: Path): boolean => {
    if (Object.is(old, next)) return true;
    if (Array.isArray(old) && Array.isArray(next)) return compareLists(old, next, path);
    if (isRecord(old) && isRecord(next) && keepsFields(old, next)) {
      return Object.keys(next).every((key) => compare(old[key], next[key], [...path, key]));
    }
    return path.length > 0 && steps.push([path, next]) <= most;
  };

  const compareLists = (old: unknown[], next: unknown[], path: Path): boolean => {
    const shorter = Math.min(old.length, next.length);
    let from = 0;
    while (from < shorter && old[from] === next[from]) from += 1;
    let rest = 0;
    while (rest < shorter - from && old[old.length - 1 - rest] === next[next.length - 1 - rest]) rest += 1;
    const come = next.slice(from, next.length - rest);
    if (old.length === next.length) {
      return come.every((value, index) => compare(old[from + index], value, [...path, from + index]));
    }
    return come.length <= most && steps.push([path, from, old.length - rest - from, come]) <= most;
  };

  return compare(before, after, []) ? steps : null;
}

/** Changes the given value, which nobody else may know yet. The steps stay: they are stored again with the next one. */
export function takeSteps(value: unknown, steps: Step[]): void {
  // A later step may change what an earlier one has brought.
  for (const step of JSON.parse(JSON.stringify(steps)) as Step[]) {
    const [path] = step;
    const inside = (keys: Path) => keys.reduce<unknown>((part, key) => (part as Parts)[key], value);
    if (step.length === 2) (inside(path.slice(0, -1)) as Parts)[path.at(-1)!] = step[1];
    else (inside(path) as unknown[]).splice(step[1], step[2], ...step[3]);
  }
}

/** JSON leaves out what is undefined, so no step can tell that a field has gone. */
const keepsFields = (old: Record<string, unknown>, next: Record<string, unknown>) =>
  Object.keys(old).every((key) => next[key] !== undefined || old[key] === undefined);

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
