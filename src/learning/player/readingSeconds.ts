const wordsPerSecond = 2.4;

/** Estimates how long it takes to read a card, rounded to 5 seconds. */
export const getReadingSeconds = (wordCount: number): number =>
  Math.max(5, Math.round(wordCount / wordsPerSecond / 5) * 5);
