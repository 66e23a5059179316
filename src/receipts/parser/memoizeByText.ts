const MAX_CACHED_TEXTS = 4096;

/** Caches the result of a function for each text, because the parser checks the same line many times. */
export function memoizeByText<Result>(compute: (text: string) => Result): (text: string) => Result {
  const resultByText = new Map<string, Result>();
  return (text) => {
    const cachedResult = resultByText.get(text);
    if (cachedResult !== undefined) return cachedResult;
    const result = compute(text);
    if (resultByText.size >= MAX_CACHED_TEXTS) resultByText.clear();
    resultByText.set(text, result);
    return result;
  };
}
