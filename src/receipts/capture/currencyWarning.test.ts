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
  ['USD 12', foreign],
  ['eur:5', foreign],
  ['12.50 usd', foreign],
  ['12 \t USD', foreign],
  ['USDT 12', null],
  ['TRY 5', foreign],
  ['try 5', null],
  ['RM5', foreign],
  ['Rp. 15.000', foreign],
  ['2 Fresh milk', foreign],
  ['$3', foreign],
  ['3 €', foreign],
  ['Total 12,50\nUSD 12', foreign],
  ['12\nUSD', null],
])('%j', (text, warning) => {
  expect(receiptCurrencyWarning(text)).toEqual(warning);
});

it('takes no time over odd text', () => {
  const odd = [' ', '1', '1 ', '1.', '\t', 'USD ', 'x :', '1,5 '].map(
    (piece) => `a 1${piece.repeat(20_000)}q`,
  );
  const start = performance.now();
  for (const text of odd) receiptCurrencyWarning(text);
  expect(performance.now() - start).toBeLessThan(1000);
});
