import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import type { Box } from '../boxes';
import type { ReceiptOcrLine } from '../receiptTypes';
import { straightenLines } from './straightenLines';

test.each([-1, 1])('straightens the text of a photo taken from the side', (edge) => {
  const paper = ocrLinesFromText('Bánh gạo rong biển          12.000\n'.repeat(20).trim());
  const distort = <BoxLike extends Box>(box: BoxLike): BoxLike => {
    const shift = edge * 0.0002 * (box.left - 500) * (box.top - 600);
    return { ...box, top: box.top + shift, bottom: box.bottom + shift };
  };
  const photo = paper.map((line) => ({
    ...distort(line as Box),
    elements: line.elements?.map((word) => distort(word as Box)),
  }));
  const maxRowOffset = (lines: ReceiptOcrLine[]) =>
    Math.max(
      ...paper.flatMap((_, index) =>
        index % 2 ? [Math.abs(lines[index]!.top! - lines[index - 1]!.top!)] : [],
      ),
    );
  expect(maxRowOffset(photo as ReceiptOcrLine[])).toBeGreaterThan(20);
  expect(maxRowOffset(straightenLines(photo as ReceiptOcrLine[]))).toBeLessThan(6);
});
