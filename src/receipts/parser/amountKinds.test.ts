import { getAmountKindOfLabel, getAmountKindOfLine } from './amountKinds';

test.each([
  ['tax', ['VAT 8%', 'Tiền thuế GTGT', 'Tổng thuế']],
  ['fee', ['Phí ship', 'Phí giao hàng', 'Phụ thu cuối tuần', 'Nợ kỳ trước']],
  ['discount', ['Giảm giá 50%', 'Tổng chiết khấu', 'Quỹ BHYT thanh toán', 'Thu cũ đổi mới']],
  ['paidBefore', ['Đã cọc', 'Khách đặt cọc', 'Cọc', 'Thanh toán trước']],
  ['payment', ['Tiền khách đưa', 'Tiền mặt', 'Khách trả', 'Đã thanh toán']],
  ['change', ['Tiền thừa', 'Thối lại', 'Trả lại']],
  ['information', ['Nợ cũ', 'Số dư sau thanh toán', 'Tổng tích lũy', 'Tổng điểm']],
  [
    undefined,
    ['Tổng phí dịch vụ', 'Tổng tiền', 'Thanh toán', 'Mũ bảo hiểm', 'Cốc thủy tinh', 'Tiền nhân công'],
  ],
])('recognizes the type of an amount by its label: %s', (kind, labels) => {
  expect(labels.filter((label) => getAmountKindOfLine(label)?.name !== kind)).toEqual([]);
});

test('recognizes a discount or a fee by a word in its label', () => {
  const labels = ['Hạng vàng ưu đãi', 'Thẻ tín dụng', 'Phí sân bay', 'Phi lê cá'];
  expect(labels.map((label) => getAmountKindOfLabel(label)?.name)).toEqual([
    'discount',
    'cashless',
    'fee',
    undefined,
  ]);
  const totals = ['Thành tiền sau giảm giá', 'Tổng tiền đã gồm VAT', 'Tổng có VAT', 'Total incl. VAT'];
  expect(totals.filter(getAmountKindOfLabel)).toEqual([]);
});
