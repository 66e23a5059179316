import type { ReceiptOcrLine } from '../receiptTypes';

/**
 * What a layout stage hands on: lines merged into a row are left out, rewritten ones stand in their place.
 * The lines themselves are never changed.
 */
export function rewriteLines(
  lines: ReceiptOcrLine[],
  merged: ReadonlySet<ReceiptOcrLine>,
  rewritten: ReadonlyMap<ReceiptOcrLine, ReceiptOcrLine>,
): ReceiptOcrLine[] {
  if (merged.size === 0 && rewritten.size === 0) return lines;
  return lines.filter((line) => !merged.has(line)).map((line) => rewritten.get(line) ?? line);
}
