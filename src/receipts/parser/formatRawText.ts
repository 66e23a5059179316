import { isNumber } from './boxes';
import type { LabelPairs } from './pairLabelsWithAmounts';
import type { ReceiptOcrLine } from './receiptTypes';

const rowAmount = /\|(\s*\d[\d.,\s]*(?:vnd|đ|d|₫)?\s*)$/i;

/**
 * The reading as text, from top to bottom, so that it reads the same when it is parsed again without any places:
 * amounts stand behind their labels, doubtful rows carry a "~", amounts without a label a note.
 */
export function receiptRawText(lines: ReceiptOcrLine[], { amounts, unattached }: LabelPairs): string {
  const paired = new Set(amounts.values());
  return lines
    .filter((line) => !paired.has(line))
    .sort((a, b) => (isNumber(a.top) && isNumber(b.top) ? a.top - b.top : 0))
    .map((line) => {
      if (unattached.has(line)) return `Thông tin OCR: số tiền chưa gắn dòng tổng — ${line.text}`;
      const isDoubtful = isNumber(line.confidence) && line.confidence < 0.7;
      const text = isDoubtful ? line.text.replace(rowAmount, '~$1') : line.text;
      const amount = amounts.get(line);
      // "Combo 2" and "50.000" are two numbers.
      const blank = /\d$/.test(text) ? ' | ' : ' ';
      return amount ? text + blank + amount.text : text;
    })
    .join('\n');
}
