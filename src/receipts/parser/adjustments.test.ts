import { observedReceiptAdjustments } from './adjustments';

test.each([
  ['Giảm giá 10% -10.000', -10_000],
  ['Giảm giá 10.000', -10_000],
  ['VAT 10% 15.000', 15_000],
  ['Thuế GTGT (8%): 8.000', 8_000],
  ['Phí giao hàng: 20.000đ', 20_000],
  ['VAT -5.000', 0],
  ['Chiết khấu 5.000', -5000],
  ['Thuế GTGT 8.000\nTổng thuế 8.000', 8000],
  ['VAT đã gồm 8.000', 0],
  ['Bánh mì 20.000\r\nGiảm giá 5.000\r\nPhí dịch vụ 2.000', -3_000],
  ['', 0],
])('adds up discounts, fees and taxes: %j → %i', (text, sum) => {
  expect(observedReceiptAdjustments(text)).toBe(sum);
});
