/** All that a screen reader was given to say, in order. */
export const announced: string[] = [];

export function announce(message: string): void {
  announced.push(message);
}
