const wordsPerSecond = 2.4;

/** How long a card takes, to the nearest five seconds. */
export const readingSeconds = (words: number): number =>
  Math.max(5, Math.round(words / wordsPerSecond / 5) * 5);
