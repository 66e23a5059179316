/** What the work gives; null when it refuses. For rules whose complaint the screen tells in words of its own. */
export function attempt<Result>(work: () => Result): Result | null {
  try {
    return work();
  } catch {
    return null;
  }
}
