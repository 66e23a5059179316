const MOST_TEXTS = 4096;

/**
 * Remembers the answers of a test on texts: the rules ask about the same line dozens of times in one reading.
 * A full memory starts again from empty, so it stays small and never changes an answer.
 */
export function perText<Answer>(answer: (text: string) => Answer): (text: string) => Answer {
  const answers = new Map<string, Answer>();
  return (text) => {
    const known = answers.get(text);
    if (known !== undefined) return known;
    const found = answer(text);
    if (answers.size >= MOST_TEXTS) answers.clear();
    answers.set(text, found);
    return found;
  };
}
