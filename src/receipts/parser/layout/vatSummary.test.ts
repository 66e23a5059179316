import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptVatSummaryRows } from './vatSummary';

const read = (drawing: string) => receiptVatSummaryRows(ocrLinesFromText(drawing));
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

test('finds the amount to pay on a VAT invoice', () => {
  expect(textsOf(block('108.000,00'))).toEqual([
    ...['Tiền hàng:', '100.000', 'Tiền thuế:', '8.000'],
    'Tiền thanh toán: 108000',
  ]);
});

test('accepts a misread tax summary only if it matches the total', () => {
  expect(read(rates('   107.000')).at(-3)).toMatchObject({
    text: 'Tiền thanh toán: 107000',
    reviewIssue: 'inconsistent-vat-components',
    confidence: 0.55,
  });
  // If there are no tax rates, the label of the total is removed.
  expect(textsOf(block('   107.000'))).toEqual([
    ...['Tiền hàng:', '100.000', 'Tiền thuế:', '8.000'],
    '107.000',
  ]);
});

test('does not change an incomplete tax summary', () => {
  const drawing = 'Tiền hàng:     100.000\nTiền thanh toán:     100.000';
  expect(textsOf(drawing)).toEqual(ocrLinesFromText(drawing).map((line) => line.text));
});
