import { receiptTotalRole } from './totalRole';

test.each([
  [
    'the amount to pay',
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
    'other texts are ignored',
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
  ['a short label with its amount', 3, ['T.tiền: 125.000']],
  ['labels that can name any total', 1, ['Total', 'Tổng', 'Tổng tiền', 'Thành tiền', 'T.tiền']],
])('recognizes the label of a total: %s', (_, role, labels) => {
  expect(labels.filter((label) => receiptTotalRole(label) !== role)).toEqual([]);
});
