/** Returns the result of the function, or null if it throws. */
export function tryOrNull<Result>(compute: () => Result): Result | null {
  try {
    return compute();
  } catch {
    return null;
  }
}
