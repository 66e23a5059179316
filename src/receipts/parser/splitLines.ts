/**
 * No printed line comes near this. What is longer is noise, and searching it for amounts would take ever longer.
 */
const LONGEST_LINE = 500;

export function cutLine(text: string): string {
  return text.trim().slice(0, LONGEST_LINE);
}

/** The lines of a stored text, without the carriage returns of other systems. */
export function textLines(text: string): string[] {
  return text.split('\n').map(cutLine);
}
