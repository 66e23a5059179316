import { receiptPaper } from '@/testing/ocrLinesFromText';
import type { Box } from '../boxes';
import type { ReceiptOcrLine } from '../receiptTypes';
import { straightenLines } from './straightenLines';

test.each([-1, 1])('the rows of a photo taken from the side no longer fan out (%i)', (edge) => {
  const paper = receiptPaper('Bánh gạo rong biển          12.000\n'.repeat(20).trim());
  const seen = <Seen extends Box>(box: Seen): Seen => {
    const fall = edge * 0.0002 * (box.left - 500) * (box.top - 600);
    return { ...box, top: box.top + fall, bottom: box.bottom + fall };
  };
  const photo = paper.map((line) => ({
    ...seen(line as Box),
    elements: line.elements?.map((word) => seen(word as Box)),
  }));
  const apart = (lines: ReceiptOcrLine[]) =>
    Math.max(...paper.flatMap((_, at) => (at % 2 ? [Math.abs(lines[at]!.top! - lines[at - 1]!.top!)] : [])));
  expect(apart(photo as ReceiptOcrLine[])).toBeGreaterThan(20);
  expect(apart(straightenLines(photo as ReceiptOcrLine[]))).toBeLessThan(6);
});
