/** Longer lines are cut off, because searching them would be slow. */
const MAX_LINE_LENGTH = 500;

export function trimAndTruncate(text: string): string {
  return text.trim().slice(0, MAX_LINE_LENGTH);
}

/** Splits a text into lines, and removes the spaces at their ends. */
export function splitLines(text: string): string[] {
  return text.split('\n').map(trimAndTruncate);
}
