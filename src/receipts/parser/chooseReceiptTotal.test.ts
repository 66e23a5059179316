import { chooseReceiptTotal } from './chooseReceiptTotal';
import { pairLabelsWithAmounts } from './pairLabelsWithAmounts';
import type { ReceiptOcrLine } from './receiptTypes';

/** The text, the position and the size of a printed line. */
type DrawnLine = [string, number, number, number?, number?];

const lineAt = ([text, left, top, width = 100, height = 20]: DrawnLine): ReceiptOcrLine => ({
  text,
  left,
  top,
  right: left + width,
  bottom: top + height,
  confidence: 0.9,
});
const totalOf = (drawnLines: DrawnLine[], pageHeight = 1000) =>
  chooseReceiptTotal(drawnLines.map(lineAt), pageHeight);
const amountOf = (drawnLines: DrawnLine[]) => totalOf(drawnLines).total?.amount ?? null;
const amountIn = (...texts: string[]) =>
  chooseReceiptTotal(
    texts.map((text) => ({ text })),
    0,
  ).total?.amount ?? null;

test('rates how certain the total is', () => {
  expect(totalOf([['Tổng cộng: 150.000đ', 0, 900]]).total).toEqual({
    amount: 150_000,
    score: 1,
    evidenceConfidence: 0.9,
    role: 2,
  });
});

test.each([
  [['Tổng cộng (đã gồm VAT): 150.000'], 150_000],
  [['T0NG 150.000'], 150_000],
  [['Tota/ (3 items): 150.000'], 150_000],
  [['Tổng cộng', '150.000O'], 150_000],
  [['T.Cộng: 150.000'], 150_000],
  [['Khách hàng phải trả 150.000'], 150_000],
  [['Lẩu tổng hợp 250.000', 'Tổng 300.000'], 300_000],
  [['Tổng 2 món 150.000'], null],
  [['150.000', 'Total due', 'Cảm ơn'], 150_000],
  [['150.000', 'Tổng cộng', '160.000'], 160_000],
  [['Tổng cộng', '0901 234 567'], null],
  [['Tạm tính 150.000', 'Tiền khách đưa 200.000'], null],
  [['Tổng tiền hàng 150.000', 'Tổng thanh toán 140.000'], 140_000],
  // This sentence is not the label of a total.
  [['Tổng 75.000', 'Kiểm tra hóa đơn trước khi thanh toán'], 75_000],
  [['Tổng 75.000', 'Đổi trả trong 7 ngày kể từ ngày thanh toán'], 75_000],
  [['Tổng 75.000', 'Quét mã QR để thanh toán', '1903654123'], 75_000],
  [['Tổng 75.000', 'Thanh toán qua ngân hàng', '0071000123456'], 75_000],
  [['Tổng 75.000', 'Thanh toán MoMo 0905 123 456'], 75_000],
  // The amount to pay is unreadable, and no other total replaces it.
  [['Total 140.000', 'Tổng cộng', '15O.O0O'], null],
])('finds the total of a receipt: %j', (texts, amount) => {
  expect(amountIn(...texts)).toBe(amount);
});

describe('finds the total by its position on the receipt', () => {
  test('uses the amount closest to the word "total"', () => {
    const rows: DrawnLine[] = [
      ['Tổng cộng', 0, 100],
      ['150.000', 300, 101],
      ['Giảm giá', 0, 112],
      ['15.000', 300, 113],
    ];
    expect(amountOf(rows)).toBe(150_000);
  });

  test('finds no total if there are two possible amounts', () => {
    const label: DrawnLine = ['Tổng cộng', 0, 100];
    expect(amountOf([label, ['150.000', 200, 100], ['150.000đ', 400, 100]])).toBe(150_000);
    expect(amountOf([label, ['150.000', 200, 100], ['160.000', 400, 100]])).toBeNull();
  });

  test('finds the total above or below its label', () => {
    const label: DrawnLine = ['Tổng cộng', 0, 100];
    expect(amountOf([label, ['150.000', 200, 123]])).toBe(150_000);
    expect(amountOf([label, ['90.000', 200, 76], ['150.000', 200, 123]])).toBeNull();
    // An amount belongs to the label on its own row.
    expect(amountOf([label, ['Tiền thừa', 0, 125], ['50.000', 200, 124]])).toBeNull();
    expect(amountOf([['Tạm ứng', 0, 76], ['50.000', 200, 76], label])).toBeNull();
  });

  test('ignores a sentence about payment', () => {
    const rows: DrawnLine[] = [
      ['Tổng tiền', 0, 100],
      ['75.000', 300, 100],
      ['Vui lòng thanh toán tại quầy', 0, 125, 380],
    ];
    expect(amountOf(rows)).toBe(75_000);
  });

  test('reports two different totals on one receipt', () => {
    const rows: DrawnLine[] = [
      ['Tổng cộng 150.000', 0, 700],
      ['Thanh toán 160.000', 0, 800],
    ];
    expect(totalOf(rows)).toMatchObject({ total: { amount: 150_000 }, hasConflict: true });
    expect(totalOf(rows.slice(0, 1)).hasConflict).toBe(false);
  });
});

test('finds the amount that belongs to each label', () => {
  const lines = (
    [
      ['Giảm giá 10%', 0, 100],
      ['10.000', 300, 100],
      ['Tổng cộng', 0, 140],
      ['90.000', 300, 140],
      ['Total', 0, 300],
      ['80.000', 300, 500],
    ] satisfies DrawnLine[]
  ).map(lineAt);
  const { amountByLabel, unmatchedAmounts } = pairLabelsWithAmounts(lines);
  expect([...amountByLabel].map(([label, amount]) => `${label.text}: ${amount.text}`)).toEqual([
    'Tổng cộng: 90.000',
    'Giảm giá 10%: 10.000',
  ]);
  expect([...unmatchedAmounts].map((line) => line.text)).toEqual(['80.000']);
});
