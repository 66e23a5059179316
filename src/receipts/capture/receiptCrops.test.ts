import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { offsetReceiptCropLines, receiptSummaryCrop, receiptTableCrop } from './receiptCrops';

const label = (text: string, top: number, height = 40) => ({
  text,
  left: 0,
  top,
  right: 300,
  bottom: top + height,
});

it.each([
  ['one total label', [label('Tổng tiền', 900)], { originY: 660, height: 520 }],
  [
    'labels of the net amount and the tax',
    [label('Tiền hàng:', 900), label('| Tiền thuế |', 960)],
    { originY: 780, height: 340 },
  ],
  ['a misread label', [label('Tổng thant toán', 900)], { originY: 660, height: 520 }],
  ['nothing if there is only a tax label', [label('Tiền thuế', 900)], null],
  [
    'nothing if the labels cover more than half of the photo',
    [label('Tiền hàng', 200), label('Tổng cộng', 900)],
    null,
  ],
  ['nothing without labels', [label('Cà phê', 900)], null],
])('finds the part of the photo that shows the total: %s', (_, lines, band) => {
  const expected = band && { originX: 0, width: 1000, ...band };
  expect(receiptSummaryCrop(lines, 1000, 2000)).toEqual(expected);
});

const table = `
Tên hàng      SL    Đơn giá    Thành tiền
Cà phê        2     25.000     50.000
Trà đá        1     5.000      5.000
Tổng cộng                      55.000`;

it('finds the table of items on the receipt', () => {
  const lines = ocrLinesFromText(table.replace('Tên hàng', 'Sản phẩm'));
  const total = lines.find(({ text }) => text === 'Tổng cộng');
  const band = receiptTableCrop(lines);
  expect(band).toMatchObject({ originX: expect.any(Number) });
  expect(band!.originY % 50).toBe(0);
  expect(band!.originY).toBeLessThan(lines[0]!.top!);
  expect(band!.originY + band!.height).toBe(total?.top);
});

it.each([
  ['two name columns', `${table}\nSản phẩm   Mặt hàng`],
  ['too few rows', table.split('\n').slice(0, 2).join('\n')],
  ['no column titles', table.split('\n').slice(2).join('\n')],
])('finds no table of items on a receipt with %s', (_, drawing) => {
  expect(receiptTableCrop(ocrLinesFromText(drawing))).toBeNull();
});

it('converts text positions from a cropped photo to the full photo', () => {
  const word = { text: 'Trà', left: 1, top: 2, right: 3, bottom: 4 };
  expect(offsetReceiptCropLines([{ ...word, elements: [word] }, { text: 'đá' }], 10, 100)).toEqual([
    {
      text: 'Trà',
      left: 11,
      top: 102,
      right: 13,
      bottom: 104,
      elements: [{ ...word, left: 11, top: 102, right: 13, bottom: 104 }],
    },
    { text: 'đá' },
  ]);
});
