import type { ReceiptOcrLine } from '../receiptTypes';

/** Removes some lines, and replaces others. */
export function replaceLines(
  lines: ReceiptOcrLine[],
  removedLines: ReadonlySet<ReceiptOcrLine>,
  lineReplacements: ReadonlyMap<ReceiptOcrLine, ReceiptOcrLine>,
): ReceiptOcrLine[] {
  if (removedLines.size === 0 && lineReplacements.size === 0) return lines;
  return lines.filter((line) => !removedLines.has(line)).map((line) => lineReplacements.get(line) ?? line);
}
