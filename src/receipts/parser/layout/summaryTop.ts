import { receiptBodyStart } from '../bodyStart';
import { getHeight, type PositionedLine } from '../boxes';
import { isReceiptSummary } from '../labels';
import { usesThousandsSeparators } from '../money';
import type { ReceiptOcrLine } from '../receiptTypes';

/** Returns the vertical position where the totals start, in pixels, or infinity if there are none. */
export function findSummaryTop(lines: ReceiptOcrLine[], positionedLines: PositionedLine[]): number {
  const bodyTop = receiptBodyStart(lines).top ?? Number.NEGATIVE_INFINITY;
  const priceTops = positionedLines.filter((line) => usesThousandsSeparators([line])).map(({ top }) => top);
  const firstPriceTop = priceTops.length > 0 ? Math.min(...priceTops) : bodyTop;
  // A payment method above all prices, such as "Thanh toán: tiền mặt", is not the start of the totals.
  const isSummaryLine = (line: PositionedLine) =>
    line.bottom + 1.5 * getHeight(line) > firstPriceTop && isReceiptSummary(line.text);
  return Math.min(
    ...positionedLines.filter((line) => line.top > bodyTop && isSummaryLine(line)).map((line) => line.top),
  );
}
