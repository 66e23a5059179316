import type { ReceiptOcrLine } from '../receiptTypes';

/** Returns the lines without the removed ones. Each replacement takes the place of its original line. */
export function replaceLines(
  lines: ReceiptOcrLine[],
  removedLines: ReadonlySet<ReceiptOcrLine>,
  replacements: ReadonlyMap<ReceiptOcrLine, ReceiptOcrLine>,
): ReceiptOcrLine[] {
  if (removedLines.size === 0 && replacements.size === 0) return lines;
  return lines.filter((line) => !removedLines.has(line)).map((line) => replacements.get(line) ?? line);
}
