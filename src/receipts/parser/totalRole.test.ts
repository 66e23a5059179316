import { receiptTotalRole } from './totalRole';

test.each([
  [
    2,
    [
      'Tổng cộng',
      'Tổng thanh toán',
      'Tiền thanh toán',
      'Cần trả',
      'Grand Total',
      'Amount due',
      'Due',
      '| Tổng cộng:',
    ],
  ],
  [
    0,
    [
      ...[
        'Đã thanh toán',
        'Tiền khách đưa',
        'Tiền thừa',
        'Tổng tiền hàng',
        'Tổng SL',
        'Subtotal',
        'Sub-total',
      ],
      ...[
        'Tạm tính',
        'Thuế VAT',
        'Phí dịch vụ',
        'Giảm giá',
        'Phiếu thanh toán',
        'Hóa đơn thanh toán',
        'Biên lai',
      ],
      '3 sản phẩm tổng',
    ],
  ],
  [3, ['T.tiền: 125.000']],
  [1, ['Total', 'Tổng', 'Tổng tiền', 'Thành tiền', 'T.tiền']],
])('returns the role %i for the labels %j', (role, labels) => {
  expect(labels.filter((label) => receiptTotalRole(label) !== role)).toEqual([]);
});
