import { isFiniteNumber } from './boxes';
import type { LabelAmounts } from './pairLabelsWithAmounts';
import type { ReceiptOcrLine } from './receiptTypes';

const amountAfterBar = /\|(\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?\s*)$/i;

/** Writes the receipt as text, from top to bottom. Parsing this text again gives the same result. */
export function formatRawText(
  lines: ReceiptOcrLine[],
  { amountByLabel, unmatchedAmounts }: LabelAmounts,
): string {
  const pairedAmounts = new Set(amountByLabel.values());
  return lines
    .filter((line) => !pairedAmounts.has(line))
    .sort((a, b) => (isFiniteNumber(a.top) && isFiniteNumber(b.top) ? a.top - b.top : 0))
    .map((line) => {
      if (unmatchedAmounts.has(line)) return `Thông tin OCR: số tiền chưa gắn dòng tổng — ${line.text}`;
      const isUncertain = isFiniteNumber(line.confidence) && line.confidence < 0.7;
      const text = isUncertain ? line.text.replace(amountAfterBar, '~$1') : line.text;
      const amount = amountByLabel.get(line);
      // Separates the two numbers in "Combo 2 250.000" with a bar.
      const separator = /\d$/.test(text) ? ' | ' : ' ';
      return amount ? text + separator + amount.text : text;
    })
    .join('\n');
}
