import { receiptCurrencyWarning } from './currencyWarning';

const foreign = expect.stringContaining('ngoại tệ');
const decimal = expect.stringContaining('số tiền thập phân');

it.each([
  [null, null],
  ['TỔNG CỘNG 120.000', null],
  ['30.000 ₫', null],
  ['Thành tiền 45,00', null],
  ['Total 12,50', decimal],
  ['Total:12.50', null],
  ['Cà phê sữa 1,5', decimal],
  ['Cà phê sữa 1,5 đ.', decimal],
  ['SL: 1,5', null],
  ['Số lượng x 2,5', null],
  ['Ngày 12.05', null],
  ['Thời gian: 01.10.2020 09.04', null],
  ['Thanh toán 01.10.2020 09.04', null],
  ['Thời gian: 09.04', null],
  ['USD 12', foreign],
  ['eur:5', foreign],
  ['12.50 usd', foreign],
  ['12 \t USD', foreign],
  ['USDT 12', null],
  ['TRY 5', foreign],
  ['try 5', null],
  ['RM5', foreign],
  ['Rp. 15.000', foreign],
  ['2 Fresh milk', null],
  ['1 Freeze Trà Xanh 55.000', null],
  ['5 Fr.', foreign],
  ['Xăng RON 95-III', null],
  ['Xăng E5 RON 92-II 25.000', null],
  ['RON 95,50', foreign],
  ['12 RON', foreign],
  ['Mã giao dịch FT264543161626', null],
  ['Mã hợp đồng SGD367812', null],
  ['SGD 367812', foreign],
  ['$3', foreign],
  ['3 €', foreign],
  ['Total 12,50\nUSD 12', foreign],
  ['12\nUSD', null],
  ['KEM CUP 90ML 12.000', foreign],
  ['KEM CUP 90ML 12.000\nTONG CONG 12.000', null],
  ['HKD: 8123456789\nTổng cộng 12.000', null],
  ['Xét nghiệm INR 60.000\nTổng cộng 60.000', null],
  ['INR 60', foreign],
  ['Số lít: 3,25\nTổng cộng 65.000', null],
  ['Điểm: 35,5\nTiền thanh toán: 65000', null],
  ['USD 12\nTổng cộng 300.000', foreign],
  ['Potongan 5.000\nTotal Rp 45.000', foreign],
  ['Trà 1,50\nTổng cộng 1.250,50', decimal],
])('detects whether a receipt is in a foreign currency: %j', (text, warning) => {
  expect(receiptCurrencyWarning(text)).toEqual(warning);
});

it('checks the currency of a very long receipt quickly', () => {
  const odd = [' ', '1', '1 ', '1.', '\t', 'USD ', 'x :', '1,5 '].map(
    (piece) => `a 1${piece.repeat(20_000)}q`,
  );
  const start = performance.now();
  for (const text of odd) receiptCurrencyWarning(text);
  expect(performance.now() - start).toBeLessThan(1000);
});
