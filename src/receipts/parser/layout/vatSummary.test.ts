import { receiptPaper } from '@/testing/ocrLinesFromText';
import { receiptVatSummaryRows } from './vatSummary';

const read = (drawing: string) => receiptVatSummaryRows(receiptPaper(drawing));
const textsOf = (drawing: string) => read(drawing).map((line) => line.text);

const block = (payable: string) => `
                                    Tổng cộng
Tiền hàng:                            100.000
Tiền thuế:                              8.000
Tiền thanh toán:                   ${payable}`;
const rates = (payable: string) => `
                  Thuế suất 5%  Thuế suất 10%   Tổng cộng
Tiền hàng:              50.000         50.000     100.000
Tiền thuế:               2.500          5.000       8.000
Tiền thanh toán:        52.500         54.500  ${payable}`;

test('the payable label gets the total of the block', () => {
  expect(textsOf(block('108.000,00'))).toEqual([
    ...['Tiền hàng:', '100.000', 'Tiền thuế:', '8.000'],
    'Tiền thanh toán: 108000',
  ]);
});

test('goods and tax that do not add up need the tax rates to confirm the total', () => {
  expect(read(rates('   107.000')).at(-3)).toMatchObject({
    text: 'Tiền thanh toán: 107000',
    reviewIssue: 'inconsistent-vat-components',
    confidence: 0.55,
  });
  // Without them neither the label nor the title may claim some other amount.
  expect(textsOf(block('   107.000'))).toEqual([
    ...['Tiền hàng:', '100.000', 'Tiền thuế:', '8.000'],
    '107.000',
  ]);
});

test('a payable label without goods and tax above it is left alone', () => {
  const drawing = 'Tiền hàng:     100.000\nTiền thanh toán:     100.000';
  expect(textsOf(drawing)).toEqual(receiptPaper(drawing).map((line) => line.text));
});
