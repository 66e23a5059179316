import { receiptBodyStart } from '../bodyStart';
import type { PositionedLine } from '../boxes';
import { isReceiptSummary } from '../labels';
import type { ReceiptOcrLine } from '../reading';

/** The upper edge of the first summary line under the header; infinite when there is none. */
export function summaryTopOf(lines: ReceiptOcrLine[], positioned: PositionedLine[]): number {
  const bodyTop = receiptBodyStart(lines).top ?? Number.NEGATIVE_INFINITY;
  return Math.min(
    ...positioned.filter((line) => line.top > bodyTop && isReceiptSummary(line.text)).map((line) => line.top),
  );
}
