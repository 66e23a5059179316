import { receiptItemCandidates } from './items';
import { parseReceiptLineItems } from './parseReceipt';

const itemsIn = (...texts: string[]) =>
  parseReceiptLineItems(texts.map((text) => ({ text, confidence: 0.9 }))).map(
    ({ name, quantity, unitPrice, total, confidence }) =>
      `${name}: ${quantity} x ${unitPrice} = ${total}${confidence < 0.7 ? '?' : ''}`,
  );

test.each([
  ['Bánh mì 2 x 15.000 | 30.000', 'Bánh mì: 2 x 15000 = 30000'],
  ['Bánh mì 2 x 15.000 ~ 30.000', 'Bánh mì: 2 x 15000 = 30000?'],
  ['2 x Bánh mì 30.000', 'Bánh mì: 2 x 15000 = 30000?'],
  ['Bánh mì 30.000đ', 'Bánh mì: 1 x 30000 = 30000?'],
  ['Thịt bò 0,5 x 300.000 | 150.000', 'Thịt bò: 0.5 x 300000 = 150000'],
  ['Táo 0,546 x 219.000 | 120.000', 'Táo: 1 x 120000 = 120000'],
  ['1. Trà đào 45.000', 'Trà đào: 1 x 45000 = 45000?'],
  ['Khăn giấy 1 x 0 | 0', 'Khăn giấy: 1 x 0 = 0'],
  ['Dương Châu 45.000', 'Dương Châu: 1 x 45000 = 45000?'],
  ['Giò lụa 45.000', 'Giò lụa: 1 x 45000 = 45000?'],
])('reads the item in the line "%s"', (text, item) => {
  expect(itemsIn(text)).toEqual([item]);
});

test.each([
  ['Bánh mì 0 x 15.000 | 30.000', 'the quantity is 0'],
  ['3 x Bánh mì 10.000', 'the unit price is not a whole number'],
  ['Khăn giấy 0', 'only a row with a quantity can be free'],
  ['Bánh 2 250.000', 'the quantity and the amount look like one number'],
  ['Chai 20.000', 'a unit without a name'],
  ['2 cái 20.000', 'a unit without a name'],
  ['3 cuốn x 45.000', 'a quantity and a price without a name'],
  ['1O.5 cs 20.000', 'misread digits instead of a name'],
  ['Nước 5O 20.000', 'misread digits instead of a name'],
  [`${'a'.repeat(201)} 20.000`, 'the name is too long'],
  ['Cộng tiền hàng 30.000', 'the sum of all items'],
  ['Mã vạch 8934563138165', 'a barcode'],
  ['Hội An - 0905 606 606', 'a phone number'],
])('does not read "%s" as an item: %s', (text) => {
  expect(itemsIn(text)).toEqual([]);
});

test('ignores an item if its numbers do not match', () => {
  const read = (text: string) => receiptItemCandidates([{ text }]);
  expect(read('Bánh mì 2 x 15.000 | 31.000')).toEqual({ items: [], hasArithmeticConflict: true });
  expect(read('Táo 0,546 x 219.000 | 126.000').hasArithmeticConflict).toBe(true);
  expect(read('Bánh mì 0 x 15.000 | 30.000').hasArithmeticConflict).toBe(false);
});

test('reads only the items above the total', () => {
  const texts = ['Phiếu quà 5.000', 'Tên hàng', 'Bánh mì 30.000', 'Tổng cộng 30.000', 'Túi giấy 2.000'];
  expect(itemsIn(...texts)).toEqual(['Bánh mì: 1 x 30000 = 30000?']);

  const [voucher, header, bread, total, bag] = texts.map((text, row) => ({
    text,
    top: row * 30,
    bottom: row * 30 + 20,
  }));
  const shuffled = [header!, total!, bag!, bread!, voucher!];
  expect(parseReceiptLineItems(shuffled).map(({ name }) => name)).toEqual(['Bánh mì']);
});

test('reads a price without a thousands separator', () => {
  const items = itemsIn('QUÁN LAN', 'Phở bò 45.000', 'Trà đá 5000', 'Cảm ơn quý khách');
  expect(items).toEqual(['Phở bò: 1 x 45000 = 45000?', 'Trà đá: 1 x 5000 = 5000?']);
});

test('returns at most 100 items', () => {
  expect(itemsIn(...Array.from({ length: 150 }, (_, n) => `Món số ${n} 10.000`))).toHaveLength(100);
});
